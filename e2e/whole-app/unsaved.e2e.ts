import type { Locator } from '@playwright/test'
import { ACCOUNTS } from '../../sandbox/seed/accounts'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { MEETING, meetingsIn } from '../../sandbox/seed/meetings'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN, plansIn } from '../../sandbox/seed/plans'
import { TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { setHidden } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { speak } from '../support/chat'
import { field, tickDoctor } from '../support/fields'
import { chooseFiles } from '../support/files'
import { expect, test } from '../support/journey'
import { openOnTop } from '../support/openOnTop'
import { tickPatients } from '../support/patientPicker'
import { signIn } from '../support/signIn'

const RECORD = `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.ready}`
const PLAN_PAGE = `/pages/management-plan/edit?id=${PLAN.unused}`
const RESTORED = /已恢复\d+月\d+日未保存的内容/

test('an unsaved outpatient record is kept over a restart, but not for another doctor', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD)
  await field(screen, '现病史').fill('皮疹一周')
  await page.reload()
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周')
  await field(screen, '治疗意见').fill('对症处理')
  await app.restart()
  await app.visit(`${RECORD}&source=orderDetail`)
  await app.expectToast(RESTORED)
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周')
  await expect(field(screen, '治疗意见')).toHaveValue('对症处理')

  await app.back()
  await answer(app, '暂不保存')
  await app.expectRoute('pages/home')
  await app.visit(RECORD)
  await expect(field(screen, '现病史')).toHaveValue('')

  await field(screen, '现病史').fill('只给我看')
  await page.reload()
  await expect(field(screen, '现病史')).toHaveValue('只给我看')
  sandbox.control('endSignIn')
  await app.visit('/pages/patient/list')
  await signIn(app, ACCOUNTS.member.phoneNo)
  await answer(app, '确定')
  await expect.poll(app.routes).toEqual(['pages/home'])
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('只给我看')
})

test('a half-built plan comes back over what a colleague has changed in it since', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(PLAN_PAGE)
  await screen.getByLabel('管理计划名称').fill('体重与营养')
  await expect
    .poll(() => app.stored(`form-plan-${PLAN.unused}`))
    .toMatchObject({ unsaved: { edited: { planName: '体重与营养' } } })
  await app.restart()
  requireRow(plansIn(sandbox.world), PLAN.unused).isCircle = true
  await app.visit(PLAN_PAGE)
  await expect(screen.getByLabel('管理计划名称')).toHaveValue('体重与营养')
  await tap(screen, '保存')
  await app.expectToast('保存成功')
  await expect.poll(() => app.stored(`form-plan-${PLAN.unused}`)).toBeUndefined()
  expect(sandbox.received('/management-plan/update')).toMatchObject([
    { model: { planName: '体重与营养', isCircle: true } },
  ])
})

test('a meeting planned in part comes back over what it has become; once it runs, only new attendees do', async ({
  app,
  screen,
  sandbox,
}) => {
  const EDITOR = `/pages/medical/medical-initiate?id=${MEETING.planned}`
  const topic = field(screen, '会议主题')
  const remark = field(screen, '会议备注')
  await app.open(EDITOR)
  await remark.fill('请带上病理片')
  await tap(screen, '移除苏婉清')
  await tap(screen, '添加参会人')
  await tickDoctor(screen, '韩立秋')
  await tap(screen, '添加')
  await expect
    .poll(() => app.stored(`form-${EDITOR}`))
    .toMatchObject({ unsaved: { edited: { remark: '请带上病理片' } } })

  await app.restart()
  const meeting = requireRow(meetingsIn(sandbox.world), MEETING.planned)
  meeting.meetingTopic = '改在网页上的主题'
  await app.visit(EDITOR)
  await expect(topic).toHaveValue('改在网页上的主题')
  await expect(remark).toHaveValue('请带上病理片')

  await app.restart()
  meeting.meetingState = 'InProgress'
  await app.visit(EDITOR)
  await expect(topic).toBeDisabled()
  await expect(remark).toHaveValue(meeting.remark ?? '')
  await expect(screen.getByRole('button', { name: '移除' })).toHaveAccessibleName('移除韩立秋')
})

test('a certification form comes back with its pictures, and one that was lost is chosen anew in its place', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/identified', { as: 'newcomer' })
  await tap(screen, /我是医生/)
  await screen.getByLabel('姓名').fill('林晓')
  await chooseFiles(app.page, () => tap(screen, '上传备案证件照'))
  await expect(screen.getByText('%')).toBeHidden()
  const stored = async () => JSON.stringify(await app.stored('form-certification'))
  await expect.poll(stored).toContain('"headImg":"http')
  sandbox.control('holdNext', { path: '/oss' })
  const chooseFront = () => chooseFiles(page, () => tap(screen, '上传身份证照片人像面'))
  await chooseFront()
  await expect.poll(stored).toMatch(/"http.*"blob/)
  await page.evaluate(() => caches.delete('saved-files'))
  await app.restart()
  await app.visit('/pages/user/userInfo?from=My')
  await expect(screen.getByLabel('姓名')).toHaveValue('林晓')
  await expect(screen.getByRole('button', { name: '查看备案证件照' })).toBeVisible()
  await chooseFront()
  await expect(screen.getByRole('button', { name: '查看身份证照片人像面' })).toBeVisible()
  await expect(screen.getByText('未上传')).toBeHidden()
})

test('a message or a plan that is kept forgets for whom it was, since they may have died or left', async ({
  app,
  screen,
}) => {
  const recipient = screen.getByText('石决明')
  const openText = async () => {
    await tap(screen, /^图文/)
    await app.expectToast(RESTORED)
    await expect(screen.getByRole('textbox')).toHaveValue('下周停诊')
    await expect(recipient).toBeHidden()
  }
  const choose = async (opener: string | RegExp) => {
    await tap(screen, opener)
    await tickPatients(app, '石决明')
    await tap(screen, '确认')
    await expect(recipient).toBeVisible()
  }
  await app.open('/pages/patient/message/new_batch', { storage: { teamId: TEAM.main } })
  await tap(screen, /^图文/)
  await screen.getByRole('textbox').fill('下周停诊')
  await choose(/发送给谁/)
  await app.back()
  await answer(app, '保存')
  await openText()
  await choose(/发送给谁/)
  await setHidden(app.page, true)
  await app.restart()
  await app.visit('/pages/patient/message/new_batch')
  await openText()
  await app.back()
  await answer(app, '不保存')
  await tap(screen, /^图文/)
  await expect(screen.getByRole('textbox')).toHaveValue('')

  const issuing = `/pages/management-plan/add-patient?planId=${PLAN.unused}`
  await app.visit(issuing)
  await choose('添加患者')
  await setHidden(app.page, true)
  await app.restart()
  await app.visit(issuing)
  await expect(screen.getByText('计划执行基线')).toBeVisible()
  await expect(recipient).toBeHidden()
})

/** The address of a warning's page. `info` says for whom the warning is, and holds more on some ways to the page. */
const warningOf = (info: object) =>
  `/pages/patient/warning/edit?teamId=${TEAM.main}&info=${encodeURIComponent(JSON.stringify(info))}`

const PAGES: {
  name: string
  address: string
  again?: string
  enter(screen: Locator): unknown
  shown: string
}[] = [
  {
    name: 'team settings',
    address: `/pages/team/user-list?teamId=${TEAM.main}`,
    enter: (screen) => screen.getByLabel('团队名称').fill('肺癌随访组'),
    shown: '肺癌随访组',
  },
  {
    name: 'the price of a package',
    address: '/pages/user/onlineReceive?current=2',
    enter: (screen) => screen.getByLabel('价格').fill('321'),
    shown: '321',
  },
  {
    name: 'a patient being bound',
    address: '/pages/patient/bind-team?teamUserId=colleague-1',
    async enter(screen) {
      await screen.getByRole('radio', { name: '我是患者/家属' }).click()
      await screen.getByLabel('姓名').fill('钟紫草')
    },
    shown: '钟紫草',
  },
  {
    name: 'a warning',
    address: warningOf({ patientId: PATIENT.stomach }),
    again: warningOf({ patientId: PATIENT.stomach, filter: 'all' }),
    enter: (screen) => screen.getByLabel('自定义范围下限').fill('3.7'),
    shown: '3.7',
  },
]

for (const { name, address, again = address, enter, shown } of PAGES) {
  test(`what was typed comes back: ${name}`, async ({ app, screen, page }) => {
    await app.open(address)
    await enter(screen)
    await setHidden(page, true)
    await app.restart()
    await app.visit(again)
    await app.expectToast(RESTORED)
    const values = () =>
      screen.locator('input, textarea').evaluateAll((all) => all.map((each) => Reflect.get(each, 'value')))
    await expect.poll(values).toContain(shown)
  })
}

test('a record that was written in a sheet is there again when the sheet is opened', async ({
  app,
  page,
  screen,
}) => {
  const write = async (patientId: string) => {
    await app.visit(`/pages/patient/detail?patientId=${patientId}&teamId=${TEAM.main}`)
    await screen.getByRole('tab', { name: '生存状态' }).click()
    await tap(screen, '添加生存状态记录')
    await screen.getByRole('radio', { name: '已死亡' }).click()
  }
  const cause = screen.getByLabel('死亡原因')
  await app.open('/pages/user')
  await write(PATIENT.bowel)
  await cause.fill('肝衰竭')
  await chooseFiles(page, () => button(screen, '上传图片').click())
  const stored = async () => JSON.stringify(await app.stored(`form-survival-${PATIENT.bowel}-new`))
  await expect.poll(stored).toContain('"http')
  await app.restart()
  await write(PATIENT.stomach)
  await expect(cause).toHaveValue('')
  await app.restart()
  await write(PATIENT.bowel)
  await expect(cause).toHaveValue('肝衰竭')
  await expect(screen.getByAltText('图片1')).toBeVisible()
})

test('what is chosen or written for one team is not offered to another', async ({ app, screen, page }) => {
  const allMembers = screen.getByRole('radio', { name: /选择全部成员/ })
  const supervisors = (teamId: string) => `/pages/team/doctor?teamId=${teamId}`
  const PLAN_EDITOR = 'pages/management-plan/edit'
  const startPlan = (teamId: string) => openOnTop(page, PLAN_EDITOR, `/${PLAN_EDITOR}?teamId=${teamId}`)
  const planName = screen.getByLabel('管理计划名称')
  await app.open(supervisors(TEAM.main))
  await allMembers.click()
  await openOnTop(page, 'pages/team/welcome', `/pages/team/welcome?teamId=${TEAM.main}`)
  const welcome = screen.getByRole('textbox', { name: '欢迎语' })
  await welcome.fill('欢迎加入')
  await startPlan(TEAM.main)
  await planName.fill('肺癌术后')
  await setHidden(page, true)
  await app.restart()
  await app.visit(`/pages/team/user-list?teamId=${TEAM.digestive}`)
  await tap(screen, '设置欢迎语')
  await expect(welcome).toHaveValue('')
  await openOnTop(page, 'pages/team/doctor', supervisors(TEAM.digestive))
  await expect(allMembers).not.toBeChecked()
  await app.visit(`/pages/team/user-list?teamId=${TEAM.main}`)
  await tap(screen, '设置欢迎语')
  await expect(welcome).toHaveValue('欢迎加入')
  await openOnTop(page, 'pages/team/doctor', supervisors(TEAM.main))
  await expect(allMembers).toBeChecked()
  await startPlan(TEAM.digestive)
  await expect(planName).toHaveValue('')
  await startPlan(TEAM.main)
  await expect(planName).toHaveValue('肺癌术后')
})

test('an unsaved remark is restored only for its own patient', async ({ app, screen }) => {
  const address = `/pages/patient/remark?patientId=${PATIENT.lung}&teamId=${TEAM.main}&isPermission=true`
  const key = `form-${address}` as const
  const remark = screen.getByRole('textbox', { name: '患者备注' })
  await app.open(address)
  await remark.fill('对青霉素过敏')
  await expect.poll(() => app.stored(key)).toMatchObject({ patientId: PATIENT.lung })
  const left = { ...(await app.stored(key)), patientId: PATIENT.bowel }
  await app.open('/pages/contact', { storage: { [key]: left as never } })
  await app.visit(address)
  await expect(remark).toBeEditable()
  await expect(remark).not.toHaveValue('对青霉素过敏')
  await remark.fill('每周一复查')
  await app.back()
  await answer(app, '暂不保存')
  await app.expectRoute('pages/contact')
  expect(await app.stored(key)).toEqual(left)
})

test('a case file comes back with its records, and for its patient alone', async ({ app, screen, page }) => {
  const builder = (patientId: string) =>
    `/pages/caseFile/index?discussMeetingId=${MEETING.running}&patientId=${patientId}`
  await app.open(builder(PATIENT.lung))
  await screen.getByRole('checkbox', { name: '检查', exact: true }).click()
  await screen.getByLabel('讨论目标').fill('是否局部放疗')
  await tap(screen, '下一步')
  await screen.getByRole('tab', { name: '检查' }).click()
  await screen.getByRole('checkbox').first().click()
  await screen.getByText('图表', { exact: true }).click()
  await setHidden(page, true)
  await app.restart()
  await openOnTop(page, 'pages/caseFile/index', builder(PATIENT.bowel))
  await expect(screen.getByLabel('讨论目标')).toHaveValue('')
  await app.restart()
  await openOnTop(page, 'pages/caseFile/index', builder(PATIENT.lung))
  await screen.getByRole('tab', { name: '检查' }).click()
  await expect(screen.getByRole('checkbox').first()).not.toBeChecked()
  await expect(screen.getByRole('radio', { name: '图表', exact: true })).toBeChecked()
})

test('a recording and the chosen questionnaires come back, each to its own kind of message', async ({
  app,
  screen,
}) => {
  const kind = (type: string) => `/pages/patient/message/batch?type=${type}`
  await app.open(kind('Voice'), { storage: { teamId: TEAM.main } })
  await speak(app)
  await app.expectToast('录制完成')
  await expect.poll(() => app.stored('form-batch-Voice')).toBeTruthy()
  await app.restart()
  await app.visit(kind('Questionnaire'))
  await tap(screen, '选择问卷')
  await screen.getByText('公共问卷').click()
  await screen.getByRole('checkbox', { name: '服药情况问卷' }).click()
  await tap(screen, '确认选择')
  await expect(screen.getByRole('listitem')).toContainText('服药情况问卷')
  await expect.poll(() => app.stored('form-batch-Questionnaire')).toBeTruthy()
  await app.restart()
  await app.visit(kind('Questionnaire'))
  await expect(screen.getByRole('listitem')).toContainText('服药情况问卷')
  await app.restart()
  await app.visit(kind('Voice'))
  await expect(button(screen, /播放语音/)).toBeVisible()
})

test('an announcement comes back for the teams that were ticked, and for no new one', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  const announcement = '/pages/patient/message/components/notice'
  const team = screen.getByRole('checkbox', { name: '消化道肿瘤管理组' })
  const later = requireRow(teamsIn(sandbox.world), TEAM.paid)
  later.deleted = true
  await app.open(announcement)
  await screen.getByRole('textbox').fill('下周停诊')
  await team.click()
  await setHidden(page, true)
  await app.restart()
  later.deleted = false
  await app.visit(announcement)
  await app.expectToast(RESTORED)
  await expect(screen.getByRole('textbox')).toHaveValue('下周停诊')
  await expect(team).not.toBeChecked()
  await expect(screen.getByRole('checkbox', { name: /\(默认\)/ })).toBeChecked()
  await expect(screen.getByRole('checkbox', { name: later.teamName })).not.toBeChecked()
})

test('what is unsaved outlives an app that ends while the same form lies open above it', async ({
  app,
  screen,
  page,
}) => {
  const address = `/pages/patient/remark?patientId=${PATIENT.breast}&teamId=${TEAM.paid}&isPermission=true`
  const remark = screen.getByLabel('患者备注')
  await app.open(address)
  await remark.fill('头孢过敏')
  await app.visit(`/pages/patient/detail?patientId=${PATIENT.breast}&teamId=${TEAM.paid}`)
  await app.visit(address)
  await expect.poll(app.routes).toHaveLength(3)
  await expect(remark).toHaveValue('')
  await setHidden(page, true)
  await app.restart()
  await app.visit(address)
  await expect(remark).toHaveValue('头孢过敏')
})

test('unsent feedback is kept if the form was opened and left empty a second time', async ({
  app,
  screen,
}) => {
  const field = screen.getByRole('textbox')
  await app.open('/pages/user/feedback')
  await field.fill('图表打不开')
  await app.visit('/pages/contact')
  await app.visit('/pages/user/feedback')
  await expect(field).toHaveValue('')
  await app.back()
  await app.expectRoute('pages/contact')
  await app.restart()
  await app.visit('/pages/user/feedback')
  await expect(field).toHaveValue('图表打不开')
})

test('a restored draft shows the day on which it was last changed', async ({ app, screen, page }) => {
  const announcement = '/pages/patient/message/components/notice'
  const visitOn = async (day: string) => {
    await page.clock.setSystemTime(`${day}T02:00:00Z`)
    await app.restart()
    await app.visit(announcement)
  }
  const leave = async () => {
    await app.back()
    await answer(app, '保存')
    await app.expectRoute('pages/home')
  }
  await app.open('/pages/home')
  await visitOn('2030-03-01')
  await screen.getByRole('textbox').fill('明天停诊')
  await leave()
  for (const day of ['2030-03-05', '2030-03-06']) {
    await visitOn(day)
    await app.expectToast('已恢复3月1日')
    await expect(screen.getByRole('checkbox').first()).toBeVisible()
    if (day === '2030-03-06') await screen.getByRole('textbox').fill('明天照常出诊')
    await leave()
  }
  await visitOn('2030-03-07')
  await app.expectToast('已恢复3月6日')
})

test('a forced update restarts the app over an open form, which is found again', async ({
  app,
  screen,
  sandbox,
}) => {
  const key = sandbox.control('offerUpdate', { kind: 'good' })
  await app.provide('installer', (key) => ({ ...key, install: async () => true }), key)
  await app.open(PLAN_PAGE)
  const name = screen.getByLabel('管理计划名称')
  await name.fill('体重')
  sandbox.control('askUpdateNext', { path: '/management-plan/update', forced: true })
  await tap(screen, '保存')
  await answer(app, '立即更新')
  await app.expectToast('更新成功')
  await name.fill('体重与营养')
  await app.expectRoute('pages/home')
  await app.visit(PLAN_PAGE)
  await expect(name).toHaveValue('体重与营养')
})
