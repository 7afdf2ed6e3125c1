import type { Route } from '@/urls/pageTable'
import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { formRecordsIn } from '../../sandbox/seed/forms'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { button, tap } from '../support/buttons'
import { pickFromMessageMenu, pickFromPlusMenu, openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { openTab, patientPage } from '../support/patientPage'
import { pickDay } from '../support/wheels'

const storage = { teamId: TEAM.main, 'search_im_step1-guide': 'true', isShowTip: 'true' }

const CHAT: Route = 'pages/inquiry/index'
const PATIENT_PAGE: Route = 'pages/patient/detail'

/** For each page: a button, the page of another feature that it opens, and a text on that page. */
const CROSSINGS: Record<string, [button: string | RegExp, Route, shows: string][]> = {
  'patient/list': [
    [/预警提示/, 'pages/patient/warning-record', '白细胞'],
    [/EPRO反馈/, 'pages/im/symptom-scale-list', '手足麻木'],
    [/转移申请/, 'pages/team/transfer/transfer-request', '韩杜仲'],
    ['联系患者', CHAT, '当前主管医生'],
  ],
  'patient/warning-record?allTeam=true': [['联系患者', CHAT, '林半夏']],
  'order/list?current2=2&current=1': [['前往沟通', CHAT, '林半夏']],
  'order/personal-detail?id=inquiry-done': [
    ['查看全部病程信息', PATIENT_PAGE, '白玉竹'],
    ['查看本次问诊病情描述', 'pages/inquiry/disease-describe', '潮热'],
    ['查看交流记录', CHAT, '白玉竹'],
  ],
  'order/follow-detail?id=package-patient-lung': [
    ['查看全部病程信息', PATIENT_PAGE, '林半夏'],
    ['前往沟通', CHAT, '林半夏'],
  ],
  'order/detail?id=mdt-running': [
    ['患者详情', PATIENT_PAGE, '欧阳'],
    ['团队详情', 'pages/team/mdtTeamDetail', '肺癌多学科门诊'],
  ],
  'order/diagnosticReport?tradeId=mdt-report': [['患者详情', PATIENT_PAGE, '病程轴']],
  'inquiry/inquiry-by-text': [['去接诊', CHAT, '夏青黛']],
  'management-plan/patient-list?planId=plan-targeted': [[/朱文元/, PATIENT_PAGE, '朱文元']],
}

for (const [start, crossings] of Object.entries(CROSSINGS)) {
  test(`buttons on ${start} open pages of other features`, async ({ app, screen }) => {
    await app.open(`/pages/${start}`, { storage })
    for (const [index, [name, route, shows]] of crossings.entries()) {
      if (index) await button(screen, '返回').first().click()
      await button(screen, name).first().click()
      await app.expectRoute(route)
      await expect(screen).toContainText(shows)
    }
  })
}

test('a reload closes a picker, whose pick would reach nobody', async ({ app, page, screen, sandbox }) => {
  const log = await openChat(app, sandbox, { patient: PATIENT.bowel })
  await pickFromPlusMenu(app, '量表')
  await app.expectRoute('pages/management-plan/scale-list')
  await expect(page).toHaveURL(/scale-list/)
  await page.reload()
  await expect(page).toHaveURL(/inquiry\/index/)

  await pickFromPlusMenu(app, '量表')
  await screen.getByRole('checkbox', { name: '皮疹' }).check()
  await tap(screen, /确认发送/)
  await app.back()
  await expect(log.getByRole('article').last()).toContainText('皮疹')
})

test('the ticks for one patient are kept while something is picked for another', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { patient: PATIENT.bowel })
  await pickFromPlusMenu(app, '量表')
  await screen.getByRole('checkbox', { name: '皮疹' }).check()
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.stomach}`)
  await pickFromPlusMenu(app, '量表')
  await expect(screen.getByRole('checkbox', { name: '皮疹' })).not.toBeChecked()
  await screen.getByRole('checkbox', { name: '腹泻' }).check()
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await app.back()
  await expect(screen.getByRole('checkbox', { name: '腹泻' })).not.toBeChecked()
  await expect(screen.getByRole('checkbox', { name: '皮疹' })).toBeChecked()
})

test('articles ticked for a chat do not turn up in a batch message', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home', { storage })
  await tap(screen, '患教资料')
  await button(screen, /术后康复锻炼指南/).click()
  await app.expectRoute('pages/article/teaching-detail')

  await openChat(app, sandbox, { storage })
  await pickFromPlusMenu(app, '患教资料')
  await screen.getByRole('checkbox', { name: '术后康复锻炼指南' }).check()
  await app.visit('/pages/patient/list')
  await tap(screen, '群发消息')
  await tap(screen, /^患教/)
  await expect(button(screen, '选择患教')).toBeVisible()
  await expect(screen).not.toContainText('术后康复锻炼指南')
})

test("back from another team's chat, a patient's page works in its own team", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.lung), { storage })
  await expect(button(screen, '联系患者')).toBeVisible()
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.paid}&patient_id=${PATIENT.breast}`)
  await expect(screen.getByRole('log').getByRole('article').first()).toBeAttached()
  await app.back()
  await tap(screen, /^备注/)
  await screen.getByLabel('患者备注').fill('对青霉素过敏')
  await tap(screen, '保存')
  await app.expectRoute(PATIENT_PAGE)
  expect(sandbox.received('/patient/remark-update')).toMatchObject([{ teamId: TEAM.main }])
})

test('the feedback of a patient whose transfer is under review takes no reply', async ({
  app,
  screen,
  sandbox,
}) => {
  // The reviewer is also a member of the patient's former team, so the server would accept a reply.
  Object.assign(requireRow(formRecordsIn(sandbox.world), 'form-record-1'), {
    patientId: 'patient-44',
    teamId: TEAM.joined,
  })
  await app.open('/pages/team/transfer/transfer-request?current=1')
  await tap(screen.getByRole('listitem', { name: '韩卷柏' }), '患者详情')
  await tap(screen, /的聊天记录/)
  await expect(screen.getByRole('heading', { name: /胸外科术后管理组/ })).toBeVisible()
  await app.back()
  await openTab(screen, '患者报告')
  await screen.getByRole('tabpanel').getByRole('button', { name: '查看详情' }).click()
  await expect(screen.getByText('已填写')).toBeVisible()
  await expect(button(screen, '确认发送')).toBeHidden()
})

test('an adverse event recorded from a message leads back to that message', async ({
  app,
  screen,
  sandbox,
}) => {
  await pickFromMessageMenu(app, (await openChat(app, sandbox)).getByText('一天三次'), '记录AE')
  await screen.getByRole('button', { name: '不良事件名称' }).click()
  await screen.getByRole('option', { name: '乏力' }).click()
  await screen.getByRole('button', { name: '开始日期' }).click()
  await pickDay(screen, dateText(daysAgo(0)))
  await screen.getByRole('button', { name: 'CTCAE等级' }).click()
  await screen.getByRole('option', { name: '2级' }).click()
  for (const name of ['是否SAE', '是否与药物相关']) await tap(screen.getByRole('group', { name }), '否')
  await tap(screen, '提交')
  await app.expectRoute('pages/inquiry/index')
  await screen.getByRole('heading', { level: 1 }).getByRole('button').click()
  await openTab(screen, 'AE记录')
  await button(screen, '查看数据源').first().click()
  await expect(screen.locator('.located')).toContainText('一天三次')
})

test("a chat's search leads to an old prescription and to the former team's messages", async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { storage: { 'search_im_step2-guide': 'true' } })
  await tap(screen, '搜索聊天记录')
  await tap(screen, '链接')
  await button(screen, /处方/).first().click()
  await expect(screen.getByRole('img', { name: '电子处方' })).toBeVisible()
  await app.back()
  await app.expectRoute('pages/search/search-im-common')
  await screen.getByRole('searchbox').fill('聊天记录')
  await tap(screen, /聊天记录/)
  await expect(screen.getByText('您好，欢迎加入')).toBeVisible()
})

test('check-ins that the message search found are in the list it opens', async ({ app, screen }) => {
  await app.open('/pages/search/search-list', { storage: { 'search_list_step2-guide': 'true' } })
  await screen.getByRole('searchbox').fill('申请加入')
  await tap(screen, /患者报到/)
  await app.expectRoute('pages/patient/request-list')
  await expect(screen.getByRole('checkbox').first()).toBeVisible()
  await expect(screen.getByText('暂无报到患者')).toBeHidden()
})
