import { PATIENT } from '../../sandbox/seed/patients'
import { feedbackIn } from '../../sandbox/seed/records'
import { RECORD } from '../../sandbox/seed/records/courses'
import { answer, tap } from '../support/buttons'
import { expect, test } from '../support/journey'

const recordPage = (id: string) => `/pages/patient/recorddetail/detail?id=${id}`

test('a lab report reads as a table beside its picture, under the watermark @main-road', async ({
  app,
  screen,
  page,
}) => {
  await app.open(recordPage(RECORD.lungBlood))
  await expect(screen.getByRole('heading', { name: '检查详情' })).toBeVisible()
  await expect(screen.getByRole('paragraph').filter({ hasText: '白细胞' })).toHaveText(
    /3\.2↓\s*×10⁹\/L\s*异常/,
  )
  await expect(screen.locator('[data-text=林知远]').first()).toBeAttached()
  await screen.getByRole('button', { name: '图片1' }).click()
  const preview = page.getByRole('dialog', { name: '图片预览' })
  await expect(preview.getByRole('button', { name: '向右旋转' })).toBeVisible()
  await expect(preview.getByRole('button', { name: '保存' })).toHaveCount(0)
})

test('feedback on a recognised record survives a slip and a failure, and names the record', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`${recordPage(RECORD.lungBlood)}&patientId=${PATIENT.bowel}`)
  await screen.getByRole('button', { name: '反馈' }).click()
  const submit = screen.getByRole('button', { name: '提交' })
  await screen.getByLabel('请描述具体问题').fill('单位有误')
  await submit.click()
  await app.expectToast('请先选择您遇到的问题类型')
  for (const slip of ['关闭', '取消']) {
    await tap(screen, slip)
    await answer(app, '继续填写')
  }

  for (const name of ['其他', '数据缺失或错误']) await screen.getByRole('button', { name }).click()
  sandbox.control('failNext', { path: '/questionFeedback/create', message: '服务繁忙' })
  await submit.click()
  await app.expectToast('服务繁忙')
  await submit.click()
  await app.expectToast('提交成功，感谢您的反馈')
  expect(feedbackIn(sandbox.world)).toEqual([
    {
      question: ['数据缺失或错误', '其他'],
      remark: '单位有误',
      patientId: PATIENT.lung,
      sourcePage: '患者详情-血常规',
      pwoId: `pwo-${RECORD.lungBlood}`,
    },
  ])
})

test('a record that does not come is never shown as an empty one', async ({ app, screen }) => {
  await app.open(recordPage('gone'))
  await app.expectToast('没有数据')
  await expect(screen.getByRole('button', { name: '重新加载' })).toBeVisible()
  await expect(screen.getByText('暂无原始图片')).toHaveCount(0)
})

test('a data manager reads a gene test gene by gene, under the watermark', async ({ app, screen }) => {
  await app.open(`/pages/dataManage/recorddetail/geneDetail?id=${RECORD.lungGenes}`, { as: 'dataManager' })
  await expect(screen.getByRole('tab')).toHaveText(['EGFR(阳性)', 'ALK(阴性)', 'TP53(阳性)'])
  for (const text of ['NGS，PCR', '组织-胸膜活检', '19del', 'T790M', '4.8个/Mb'])
    await expect(screen.getByText(text, { exact: true })).toBeVisible()
  await expect(screen.locator('[data-text=许数]').first()).toBeAttached()

  await screen.getByRole('tab', { name: 'TP53' }).click()
  await expect(screen.getByText('R248Q')).toBeVisible()
  await expect(screen.getByText('19del')).toHaveCount(0)
})
