import type { Locator } from '@playwright/test'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { button, tap, tapLast } from '../support/buttons'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'

/** Expects this message, and that the page has scrolled to the only marked part of the form. */
async function expectFault({ screen, expectToast }: App, text: string, part: string | RegExp) {
  await expectToast(text)
  const marked = screen.locator('[data-fault]')
  await expect(marked).toHaveText(part)
  await expect(marked).toBeInViewport()
  await expect(marked.and(screen.locator(':focus')).or(marked.locator(':focus'))).toBeVisible()
}

test('a prescription names the drug that lacks a frequency', async ({ app, screen }) => {
  await app.open(
    `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&prescriptionId=prescription-refused`,
  )
  await tap(screen, '添加药品')
  await tap(screen, '添加丁酸氢化可的松乳膏')
  await tap(screen, '关闭')
  await tap(screen, '重新提交')
  await expectFault(app, '请先选择用药频率', /用药频率/)
  await expect(screen.getByRole('group', { name: '药品2' }).locator('[data-fault]')).toBeVisible()
})

test('an incomplete outpatient record scrolls to its first empty part', async ({ app, screen }) => {
  await app.open(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.ready}`)
  await button(screen, '开处方').click()
  await expectFault(app, '请输入现病史', /现病史/)
})

const FORMS: Record<string, (app: App, screen: Locator) => Promise<void>> = {
  async 'an adverse event'(app, screen) {
    await app.open(`/pages/patient/add-ae?patientId=${PATIENT.lung}`)
    await tap(screen, '提交')
    await expectFault(app, '请选择不良事件名称', /不良事件名称/)
  },
  async 'a plan'(app, screen) {
    await app.open(`/pages/management-plan/edit?id=${PLAN.unused}`)
    await tapLast(screen, '添加节点')
    await tap(screen, '完成')
    await tap(screen, '保存')
    await expectFault(app, '节点任务不能为空', '添加任务')
  },
  async 'a team wizard'(app, screen) {
    await app.open(`/pages/team/create-team?teamId=${TEAM.paid}&step=2`)
    await field(screen, '回复时效').fill('')
    await tap(screen, '下一步')
    await expectFault(app, '请输入最长回复时间', /回复时效设置/)
  },
  async 'a meeting'(app, screen) {
    await app.open('/pages/medical/medical-initiate')
    await field(screen, '会议主题').fill('阅片')
    await screen.getByRole('switch', { name: '入会密码' }).click()
    await tap(screen, '提交')
    await expectFault(app, '请输入会议密码', /入会密码/)
  },
  async 'a certification'(app, screen) {
    await app.open('/pages/user/identified', { as: 'newcomer' })
    await tap(screen, /我是医生/)
    await field(screen, '姓名').fill('林晓')
    await tap(screen, '提交审核')
    await expectFault(app, '请选择医院', /医院/)
  },
}

for (const [form, refuse] of Object.entries(FORMS))
  test(`${form} shows which part is wrong`, ({ app, screen }) => refuse(app, screen))
