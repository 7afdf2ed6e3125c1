import { userOf } from '../../sandbox/seed/users'
import { answer, button, tap } from '../support/buttons'
import { choose, submit, upload } from '../support/certification'
import { expect, test } from '../support/journey'
import { signIn } from '../support/signIn'

const PHONE = '13700000000'
const SETTINGS = '/pages/user/onlineReceive'
const storage = { 'quick-home-guide': 'true' }

test('a new doctor gets from the first sign-in to the first paid care group page by page @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/login', { as: null, storage })
  await signIn(app, PHONE)
  await answer(app, '确定')
  await tap(screen, /我是医生/)
  await screen.getByLabel('姓名').fill('林晓')
  await tap(screen, /请选择所在医院/)
  await screen.getByRole('option').first().click()
  await choose(app, '科室', '内科', '消化内科')
  await choose(app, '职称', '副主任医师')
  for (const slot of ['备案证件照', '身份证照片国徽面', '身份证照片人像面', '医师职称证信息页'])
    await upload(app, slot)
  await submit(app)
  await tap(screen, '去主页')

  sandbox.control('approveCertification', { user: PHONE })
  await tap(screen, '我的')
  await tap(screen, '我的团队')
  await tap(screen, '立即创建')
  await screen.getByLabel('团队名称').fill('胃癌随访组')
  await tap(screen, '开始设置团队信息')
  await tap(screen, '收费')
  await screen.getByLabel('收费价格').fill('120')
  await tap(screen, '否')
  await tap(screen, '下一步')
  await screen.getByLabel('回复时效').fill('4')
  await tap(screen, '下一步')
  await screen.getByRole('group', { name: '选择医助' }).click({ position: { x: 40, y: 20 } })
  await screen.getByRole('radio', { name: '选择成员兼医生助理' }).click()
  await screen.getByRole('radio', { name: '林晓' }).click()
  await tap(screen, '保存')
  await app.expectRoute('pages/team/create-team')
  await tap(screen, '保存')
  await tap(screen, '去设置')

  // Sets the price of the follow-up package, which nobody can buy before the doctor is filed.
  await screen.getByLabel('价格设置').fill('120')
  await tap(screen, '去备案')
  await expect(screen).toContainText('审核通过即完成备案')
  await submit(app)
  await expect(screen).toContainText('您的备案资料正在审核，通过后即可接诊')
  await expect(page.getByRole('dialog')).toHaveCount(0)

  sandbox.control('refuseCertification', { user: PHONE, reason: '执业证书照片不清晰' })
  await app.visit('/pages/user/aboutus')
  await app.expectRoute('pages/user/aboutus')
  await tap(screen, '返回')
  await expect(screen).toContainText('原因：执业证书照片不清晰')
  await tap(screen, '去备案')
  await expect(screen).toContainText('原因：执业证书照片不清晰')
  await tap(screen, '修改认证信息')
  await submit(app)
  await expect(screen).toContainText('您的备案资料正在审核，通过后即可接诊')

  sandbox.control('approveCertification', { user: PHONE })
  await tap(screen, '立即签署')
  await screen.frameLocator('iframe').getByRole('button', { name: '签署成功' }).click()
  await expect(screen).toContainText('协议文件正在生成')
  sandbox.control('finishAgreementFile', { user: PHONE })
  await app.visit('/pages/user/aboutus')
  await app.expectRoute('pages/user/aboutus')
  await tap(screen, '返回')
  await screen.getByLabel('回复时效').fill('4')
  await tap(screen, /提醒方式/)
  await screen.getByRole('radio', { name: '不提醒' }).click()
  await tap(screen, '完成')
  await screen.getByRole('switch').click()
  await tap(screen, '保存')
  // The paid group has set the package's price already, so saving asks whether to change it.
  await answer(app, '确认修改')
  await app.expectToast('保存成功')
})

test('a doctor can apply for 备案 without a price, and reads how the review stands', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`${SETTINGS}?current=2`, { as: 'member' })
  await tap(screen, '去备案')
  await expect(screen).toContainText('审核通过即完成备案')
  await submit(app)
  await app.expectRoute('pages/user/onlineReceive')
  await expect(screen).toContainText('您的备案资料正在审核，通过后即可接诊')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(button(screen, '去备案')).toHaveCount(0)

  sandbox.control('refuseCertification', { user: 'member', reason: '执业证书照片不清晰' })
  await app.open('/pages/user', { as: 'member' })
  await tap(screen, /^我的认证/)
  await expect(screen).toContainText('原因：执业证书照片不清晰')
  await tap(screen, '修改认证信息')
  await submit(app)
  await app.expectRoute('pages/user')

  sandbox.control('approveCertification', { user: 'member' })
  await tap(screen, '接诊设置')
  await expect(button(screen, '去备案')).toHaveCount(0)
})

test('who is not certified is led to the certification, not to a signature or a dead button', async ({
  app,
  screen,
  sandbox,
}) => {
  userOf(sandbox.world, 'newcomer').userReception = { isHomepageBullet: true }
  await app.open('/pages/login', { as: null, storage })
  await signIn(app, '13800000003')
  await answer(app, '取消')

  await tap(screen, '我的名片')
  await expect(screen).toContainText('您还未认证')
  await tap(screen, '去认证')
  await app.expectRoute('pages/user/identified')

  await app.back()
  await app.back()
  await tap(screen, /^消息/)
  await expect(screen).toContainText('您还未认证，认证后即可查看患者和消息')

  await app.visit(SETTINGS)
  await tap(screen, '立即签署')
  await app.expectRoute('pages/user/identified')
})

test('empty lists say that they are empty, and an unknown hospital can be added by hand', async ({
  app,
  screen,
}) => {
  await app.open('/pages/order/list', { as: 'teamless' })
  await screen.getByRole('tab', { name: /^个人问诊/ }).click()
  await tap(screen, '开通个人问诊')
  await app.expectRoute('pages/user/onlineReceive')

  for (const address of ['/pages/management-plan/scale-list', '/pages/home/consultation']) {
    await app.visit(address)
    await expect(screen).toContainText('暂无数据')
  }

  await app.visit('/pages/medical/medical-initiate-add-user?source=attendee')
  await screen.getByRole('searchbox').fill('查无此人')
  await expect(screen).toContainText('未搜到相关医生')

  await app.visit('/pages/physician/hospital')
  await screen.getByRole('searchbox').fill('山海诊所')
  await expect(screen).toContainText('未搜到相关医院')
  await tap(screen, '手动添加')
})
