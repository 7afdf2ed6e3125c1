import { olderRecordsIn } from '../../sandbox/seed/doctors'
import { userOf } from '../../sandbox/seed/users'
import { answer, button, tap } from '../support/buttons'
import { choose, submit, upload } from '../support/certification'
import { chooseFiles, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { loseReply } from '../support/network'

const FORM = '/pages/user/userInfo'

test('a new doctor applies for certification and waits for the review @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/identified', { as: 'newcomer' })
  await tap(app.screen, /我是医生/)
  await tap(app.screen, '提交审核')
  await app.expectToast('名字不能为空')

  await screen.getByLabel('姓名').fill('林晓')
  await tap(app.screen, /请选择所在医院/)
  await screen.getByRole('searchbox').fill('（东院')
  await expect(screen.locator('mark')).toHaveText('（东院')
  await screen.getByRole('option', { name: '东院' }).click()
  await choose(app, '科室', '内科', '消化内科')
  await choose(app, '职称', '副主任医师')

  sandbox.control('failNext', { path: '/media/file/upload/auth/get' })
  await chooseFiles(app.page, () => tap(app.screen, '上传备案证件照'))
  await expect(screen.getByText('未上传')).toBeVisible()
  await tap(app.screen, '重试')
  await expect(screen.getByText('未上传')).toBeHidden()
  for (const slot of ['身份证照片国徽面', '身份证照片人像面', '医师职称证信息页']) await upload(app, slot)
  await submit(app)

  await expect(screen.getByText('认证提交成功')).toBeVisible()
  expect(sandbox.received('/physicianTemp/certification')).toHaveLength(1)
  expect(userOf(sandbox.world, 'newcomer').physician).toMatchObject({
    role: 'Doctor',
    name: '林晓',
    careSiteName: '澜栖市肿瘤医院（东院区）',
    departmentName: '消化内科',
    positionName: '副主任医师',
    tempStatus: 'Wait',
  })

  await tap(app.screen, '去主页')
  await app.expectRoute('pages/home')
  await expect(screen.getByRole('dialog')).toContainText('认证信息审核中，请耐心等待')

  await app.visit(`${FORM}?from=Submit`)
  await expect(screen.getByText('您提交的资料正在审核，请耐心等待～')).toBeVisible()
  await app.visit('/pages/physician/business-card')
  await expect(screen.getByText('123456')).toHaveCSS('filter', /blur/)
  await expect(button(app.screen, '复制')).toBeHidden()
  await tap(app.screen, '分享二维码')
  await app.expectToast('认证信息审核中，请耐心等待')
})

test('a certification begun as a doctor and sent as a nurse keeps the hospital, not the title', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/identified', { as: 'newcomer' })
  await tap(screen, /我是医生/)
  await screen.getByLabel('姓名').fill('黄柳依')
  await tap(screen, /请选择所在医院/)
  await screen.getByRole('searchbox').fill('柳铁')
  await tap(screen, '手动添加')
  await screen.getByLabel('医院名称').fill('柳铁中心医院')
  await tap(screen, '确定')
  await choose(app, '科室', '内科', '消化内科')
  await choose(app, '职称', '主治医师')
  await app.restart()
  await app.visit('/pages/user/identified')

  await tap(screen, /我是护士/)
  await expect(button(screen, '医院 柳铁中心医院')).toBeVisible()
  await expect(button(screen, '职称 请选择您的职称')).toBeVisible()
  await choose(app, '职称', '护师')
  for (const slot of ['备案证件照', '身份证照片国徽面', '身份证照片人像面', '专业技术资格证信息页'])
    await upload(app, slot)
  await loseReply(page, '/physicianTemp/certification')
  await submit(app)
  await expect(screen).toContainText('您提交的资料正在审核')
  expect(userOf(sandbox.world, 'newcomer').physician).toMatchObject({ role: 'Nurse', positionName: '护师' })
  await app.back()
  await app.expectRoute('pages/home')
})

test('a refused doctor comes back as a nurse and is approved', async ({ app, screen, sandbox }) => {
  await app.open(`${FORM}?from=message`, { as: 'refused' })
  await expect(screen.getByText('原因：执业证书照片不清晰，请重新上传')).toBeVisible()
  await tap(app.screen, '返回')
  await tap(app.screen, /我是护士/)
  await tap(app.screen, '修改认证信息')
  await expect(screen.getByText('（2选1提交即可）')).toBeVisible()
  await expect(button(app.screen, /请选择您的职称/)).toBeVisible()
  await choose(app, '职称', '主管护师')
  await submit(app)
  await app.expectRoute('pages/user/submitSuccess')
  await tap(app.screen, '返回')
  await app.expectRoute('pages/home')

  sandbox.control('approveCertification', { user: 'refused' })
  expect(userOf(sandbox.world, 'refused').role).toBe('Nurse')
  await app.visit(FORM)
  await expect(button(app.screen, '修改认证信息')).toBeVisible()
  await expect(screen.getByText('请您上传护士执业证')).toBeVisible()
  await expect(screen.getByRole('textbox')).toBeHidden()
})

test('a certification changed from the reception settings leads back there once submitted', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/onlineReceive')
  sandbox.control('failNext', { path: '/physicianTemp/myCertification' })
  await app.visit(`${FORM}?source=Settings`)
  await tap(app.screen, '重新加载')
  await tap(app.screen, '修改认证信息')
  await screen.getByLabel('姓名').fill('林致远')
  await app.back()
  await answer(app, '继续填写')
  await submit(app)
  await app.expectToast('提交成功')
  await app.expectRoute('pages/user/onlineReceive')
})

test('a doctor who revokes a change that was approved meanwhile is led to the new data', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/physician/business-card')
  await app.visit(FORM)
  await tap(app.screen, '修改认证信息')
  await submit(app)
  await app.expectToast('当前资料未变更，请更新后再提交')

  await tap(app.screen, /澜栖市肿瘤医院/)
  await tap(app.screen, /添加医院/)
  await tap(app.screen, '确定')
  await app.expectToast('请输入医院名称')
  await screen.getByLabel('医院名称').fill('山海社区医院')
  await tap(app.screen, '确定')
  await submit(app)
  await app.expectRoute('pages/physician/business-card')

  await app.visit(FORM)
  await expect(screen.getByText('澜栖市肿瘤医院')).toBeVisible()
  await tap(app.screen, '修改认证信息')
  await app.expectToast('您已有一条正在审核的资料更新')

  await app.visit(`${FORM}?from=Submit`)
  await tap(app.screen, '撤销认证')
  sandbox.control('approveCertification', { user: 'doctor' })
  await tap(app.screen, '继续撤销')
  await tap(app.screen, '前往查看')
  await expect(button(app.screen, '修改认证信息')).toBeVisible()
  await expect(screen.getByText('山海社区医院')).toBeVisible()
})

test('a doctor who revokes a change that was refused meanwhile is led to the reason', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/physician/business-card', { as: 'changing' })
  await app.visit(`${FORM}?from=Submit`)
  await tap(app.screen, '撤销认证')
  sandbox.control('refuseCertification', { user: 'changing', reason: '<b>职称证</b>已过期' })
  await tap(app.screen, '继续撤销')
  await tap(app.screen, '前往查看')
  await expect(screen.getByText('原因：<b>职称证</b>已过期')).toBeVisible()

  await tap(app.screen, '撤销认证')
  await tap(app.screen, '继续撤销')
  await app.expectRoute('pages/physician/business-card')
  expect(userOf(sandbox.world, 'changing').physician?.tempStatus).toBe('Approval')
})

test('the hospital search loads more matches on scrolling, below a hospital typed by hand', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/physician/hospital', {
    storage: { selectHospital: { id: null, orgName: '山海诊所' } },
  })
  const rows = screen.getByRole('option')
  await expect(rows).toHaveCount(21)
  await screen.getByRole('searchbox').fill('人民医院')
  await expect(screen.getByText('泓屿肿瘤互联网医院')).toBeHidden()
  for (const count of [41, 46]) {
    await rows.last().scrollIntoViewIfNeeded()
    await expect(rows).toHaveCount(count)
  }
  await expect(screen.getByRole('option', { selected: true })).toHaveText('山海诊所')
  expect(sandbox.received('/careSite/list').map(({ page }) => page)).toEqual([1, 1, 2, 3])
})

test('the older form submits a refused certification again, once on a double tap', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/physician/business-card')
  await app.visit('/pages/physician/certification?id=older-rejected')
  await expect(screen.getByText('拒绝原因：身份证照片反光，请重新拍摄')).toBeVisible()
  await chooseFiles(app.page, () => tap(app.screen, '上传职称证电子照'), Array(2).fill(await photo(app.page)))
  await expect(screen.getByRole('img', { name: '图片2' })).toHaveCount(3)
  await button(app.screen, '更新信息').dblclick()

  await app.expectRoute('pages/physician/business-card')
  expect(sandbox.received('/physician/update')).toHaveLength(1)
  const record = olderRecordsIn(sandbox.world).find(({ id }) => id === 'older-rejected')
  expect(record).toMatchObject({
    auditStatus: 'Submit',
    phoneNo: '13800000009',
    titleCertificateImg: { length: 2 },
  })
})

test('an introduction keeps its "&" and "#" through the editor', async ({ app, screen }) => {
  const intro = '肺癌 & 乳腺癌 #随访 100%'
  await app.open('/pages/physician/share-info?id=older-doctor')
  await tap(app.screen, /编辑医生简介/)
  await screen.getByRole('textbox').fill(intro)
  await tap(app.screen, '保存')
  await tap(app.screen, /编辑医生简介/)
  await expect(screen.getByRole('textbox')).toHaveValue(intro)
  expect(await app.routes()).toHaveLength(4)
})
