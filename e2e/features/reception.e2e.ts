import type { Locator } from '@playwright/test'
import { rewritingIn } from '../../sandbox/engine/faults'
import { followupSettingsIn } from '../../sandbox/seed/followupSettings'
import { memberOf, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import { requireRow } from '../../sandbox/serve'
import { tap } from '../support/buttons'
import { pickFromPlusMenu, openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { turnWheel } from '../support/wheels'

const SETTINGS = '/pages/user/onlineReceive'
const storage = { isRecordComplete: 1 }

const save = (screen: Locator) => tap(screen, '保存')

async function tick(screen: Locator, ...names: string[]) {
  for (const name of names) await screen.getByRole('checkbox', { name }).click()
}

/** Turns wheels of the time range. The keys are the wheels' positions. */
async function turn(screen: Locator, wheels: Record<number, string>) {
  for (const [place, text] of Object.entries(wheels)) await turnWheel(screen, Number(place), text)
}

test('a doctor with 备案 signs the agreement, opens a consulting room and finds it all again @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user', { as: 'colleague-5' })
  await tap(screen, '接诊设置')
  await screen.getByLabel('诊室名称').fill('韩医生的诊室')
  await screen.getByLabel('个人介绍').fill('从医二十年')
  await tap(screen, '立即签署')
  await screen.frameLocator('iframe').getByRole('button', { name: '签署成功' }).click()
  await expect(screen).toContainText('协议文件正在生成')
  await expect(screen.getByRole('switch')).toBeDisabled()

  await expect(screen.getByLabel('诊室名称')).toHaveValue('韩医生的诊室')
  sandbox.control('finishAgreementFile', { user: 'colleague-5' })
  await app.visit('/pages/user/aboutus')
  await app.expectRoute('pages/user/aboutus')
  await app.back()
  await expect(screen).toContainText('在线接诊服务协议.pdf')

  await tap(screen, /接诊日期/)
  await screen.getByRole('radio', { name: '自定义' }).click()
  await tick(screen, '周一', '周三', '周五')
  await tap(screen, '完成')
  await screen.getByLabel('问诊价格').fill('0')
  await save(screen)
  await expect(screen.getByRole('alert')).toHaveText('*个人接诊金额最低可设置10元')
  await screen.getByLabel('问诊价格').fill('80')
  await screen.getByRole('switch').click()
  await save(screen)
  await tap(page.getByRole('dialog').filter({ hasText: '是否去设置银行卡信息' }), '前往')
  await app.expectRoute('pages/user/bankCard')
  expect(sandbox.received('/team/add')).toMatchObject([
    { model: { specialty: '从医二十年', receptionPeriodTime: { showWeek: '每周一、三、五' } } },
  ])

  await tap(screen, '返回')
  await tap(screen, '接诊设置')
  await tap(screen, '我知道了')
  await expect(screen.getByLabel('诊室名称')).toHaveValue('韩医生的诊室')
  await expect(screen.getByLabel('问诊价格')).toHaveValue('80')
  await expect(screen).toContainText('自定义（周一、三、五）')
  await expect(screen.getByRole('switch')).toBeChecked()
  expect(await app.stored('isRecordComplete')).toBe(1)
})

test('a custom period needs a weekday, and the hours must not end before they begin', async ({
  app,
  screen,
}) => {
  await app.open(SETTINGS, { storage })
  await tap(screen, /接诊日期/)
  await screen.getByRole('radio', { name: '自定义' }).click()
  await tap(screen, '完成')
  await app.expectToast('请选择补充项')
  await tick(screen, '周五', '周一')
  await tap(screen, '完成')
  await expect(screen.getByRole('dialog')).toHaveCount(0)

  await tap(screen, /接诊时间/)
  await turn(screen, { 0: '18时', 1: '30分', 4: '15分' })
  await tap(screen, '完成')
  await app.expectToast('开始时间大于结束时间')
  await turn(screen, { 3: '20时' })
  await tap(screen, '完成')
  await expect(screen).toContainText('自定义（周一、五）')
  await expect(screen).toContainText('18时30分 至 20时15分')
})

test('reception days whose reply was lost are not mistaken for a colleague’s change', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const days = { receptionPeriodType: 0, receptionPeriodDate: '[{"name":"周一","val":0}]' }
  Object.assign(followupSettingsIn(sandbox.world)[userOf(sandbox.world, 'doctor').id] ?? {}, days)
  await app.open(`${SETTINGS}?current=2`, { storage })
  await tap(screen, /在线日期/)
  await screen.getByRole('radio', { name: '每天' }).click()
  await tap(screen, '完成')
  await loseReply(page, '/physicianReception/followupSetting')
  await save(screen)
  await tap(page.getByRole('dialog'), '确认修改')
  await app.expectToast('可能')
  await screen.getByLabel('回复时效').fill('5')
  await save(screen)
  await tap(page.getByRole('dialog'), '确认修改')
  await app.expectToast('保存成功')
})

test('a stored package is changed only after a question; then the MDT amounts are saved', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  sandbox.control('clearMdtAmount')
  await app.open(`${SETTINGS}?current=0&state={"current":2}`, { storage })
  await screen.getByLabel('回复时效').fill('11')
  await save(screen)
  await expect(screen.getByRole('alert')).toHaveText('*回复时效请设置1～10小时内')
  await screen.getByLabel('回复时效').fill('6')
  await tap(screen, /提醒方式/)
  await screen.getByRole('radio', { name: '不提醒' }).click()
  await tap(screen, '完成')
  await screen.getByRole('switch').click()
  await expect(screen.getByRole('switch')).toBeChecked()
  await tap(page.getByRole('dialog').filter({ hasText: '关闭随访服务包后' }), '是')
  await save(screen)
  await tap(screen, '确认修改')
  await app.expectToast('保存成功')
  expect(sandbox.received('/physicianReception/followupSetting')).toMatchObject([
    { amount: 199, replyTime: 6, remindType: '[]', isEnable: false },
  ])

  await screen.getByRole('tab', { name: 'MDT问诊' }).click()
  await expect(screen.getByLabel('接诊金额')).toHaveCount(2)
  await save(screen)
  await app.expectToast('请设置团队金额')
  await screen.getByLabel('接诊金额').last().fill('260')
  await save(screen)
  await app.expectToast('保存成功')
  expect(memberOf(sandbox.world, TEAM.mdtJoined, 'doctor')?.receptionAmountYuan).toBe(260)
})

test('the package has one price: for the patient, in the paid group, and none once it is off', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`${SETTINGS}?state={"current":2}`, { storage })
  await screen.getByLabel('价格设置').fill('260')
  await save(screen)
  await expect(screen.getByRole('button', { name: '确认修改' })).toBeVisible()
  // The doctor's other phone saves while the question is open here.
  Object.assign(followupSettingsIn(sandbox.world).doctor ?? {}, { replyTime: 8 })
  await tap(screen, '确认修改')
  await app.expectToast('保存成功')
  expect(followupSettingsIn(sandbox.world).doctor).toMatchObject({ amount: 260, replyTime: 8 })
  await app.visit(`/pages/team/create-team?teamId=${TEAM.paid}`)
  await expect(screen.getByLabel('收费价格')).toHaveValue('260')

  async function recommend() {
    const log = await openChat(app, sandbox)
    await pickFromPlusMenu(app, '推荐随访包')
    await tap(page.getByRole('dialog').filter({ hasText: '【林知远医生】' }), '确定')
    return log.getByRole('article').last()
  }
  const newest = await recommend()
  await expect(newest).toContainText('260元/月')
  await expect(newest).toContainText('8小时内回复')
  Object.assign(followupSettingsIn(sandbox.world).doctor ?? {}, { isEnable: false })
  await recommend()
  await app.expectToast('该医生未开启随访服务包，无法推荐')
})

test('"保存并离开" saves the tab that holds the change, and shows it if it is refused', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  async function editAndLeave(name: string) {
    await screen.getByLabel('诊室名称').fill(name)
    await screen.getByRole('tab', { name: '随访服务包' }).click()
    await page.getByRole('button', { name: '暂不保存' }).click()
    await expect(screen).toContainText('续费设置')
    await app.back()
    await page.getByRole('button', { name: '保存并离开' }).click()
  }

  await app.open('/pages/user', { storage })
  await tap(screen, '接诊设置')
  await editAndLeave('')
  await app.expectToast('请输入诊室名称')
  await editAndLeave('肺癌专病诊室')
  await app.expectRoute('pages/user')
  expect(requireRow(teamsIn(sandbox.world), TEAM.personal).teamName).toBe('肺癌专病诊室')
})

test('"保存并切换" saves the room and shows the next tab, whose agreement can be read', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(SETTINGS, { storage })
  await screen.getByLabel('诊室名称').fill('肺癌专病诊室')
  await screen.getByRole('tab', { name: 'MDT问诊' }).click()
  await page.getByRole('button', { name: '保存并切换' }).click()
  await tap(page.getByRole('dialog').filter({ hasText: '是否去设置银行卡信息' }), '取消')
  await expect(screen.getByLabel('接诊金额')).toHaveCount(2)
  expect(requireRow(teamsIn(sandbox.world), TEAM.personal).teamName).toBe('肺癌专病诊室')

  await tap(screen, /在线接诊服务协议/)
  await app.expectRoute('pages/medical/officeWeb')
})

test('a doctor without 备案 is reminded of it, and each tab is saved on the way there', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const user = userOf(sandbox.world, 'doctor')
  user.physician = { ...user.physician, isRecorded: false, recordStatus: undefined }
  await app.open(`${SETTINGS}?current=1`)
  await expect(screen.getByLabel('接诊金额')).toHaveCount(2)
  await tap(screen, '前往备案')
  await app.expectRoute('pages/user/userInfo')
  expect(sandbox.received('/team/userSetting/updateByUserId')).toHaveLength(1)

  // Going back at once would hit the last reminder, which is still fading out.
  await expect(page.locator('.van-fade-leave-active')).toHaveCount(0)
  await app.back()
  await tap(screen, '跳过暂不备案')
  await screen.getByRole('tab', { name: '随访服务包' }).click()
  await expect(screen.getByRole('switch')).toBeDisabled()
  await screen.getByLabel('回复时效').fill('6')
  await tap(screen, '去备案')
  await tap(screen, '确认修改')
  await app.expectRoute('pages/user/userInfo')
  expect(sandbox.received('/physicianReception/followupSetting')).toMatchObject([{ replyTime: 6 }])
  expect(await app.stored('isRecordComplete')).toBeUndefined()
})

test('the home lists unsent reception settings until they are saved', async ({ app, screen, sandbox }) => {
  await app.open(SETTINGS, { storage })
  await screen.getByLabel('诊室名称').fill('肺癌专病诊室')
  await app.restartDuring('/team/update', () => save(screen))

  await interrupt(sandbox, '/team/get', () => tap(screen, /接诊设置可能未提交/))
  await screen.getByRole('tab', { name: '随访服务包' }).click()
  await expect(screen).toContainText('续费设置')
  await app.back()
  await app.expectRoute('pages/home')
  sandbox.control('release')
  await tap(screen, /接诊设置可能未提交/)
  await expect(screen.getByLabel('诊室名称')).toHaveValue('肺癌专病诊室')
})

test('a room that failed to load cannot be saved', async ({ app, screen, sandbox }) => {
  sandbox.control('failNext', { path: '/team/get' })
  await app.open(SETTINGS, { storage })
  const retry = screen.getByRole('button', { name: /重试|重新加载/ })
  await expect(retry).toBeVisible()
  await expect(screen.getByRole('button', { name: '保存' })).toHaveCount(0)
  await retry.click()
  await expect(screen.getByLabel('诊室名称')).toHaveValue('林知远医生的诊室')
})

test('a price with a comma is a price', async ({ app, screen, sandbox }) => {
  const data = { teamName: '肺癌多学科门诊', serviceProduct: { servicePriceYuan: '1,200.00' } }
  rewritingIn(sandbox.world).rewrite = (reply, path) =>
    path === '/team/mdt/detailByTeamId' ? { data } : reply
  await app.open(`/pages/team/mdtTeamDetail?teamId=${TEAM.mdt}`)
  await expect(screen).toContainText('1,200.00')
})
