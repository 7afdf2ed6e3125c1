import { allMessages } from '../../sandbox/seed/messages'
import { PATIENT, patientsIn, teamPatientId, teamPatientsIn } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { replyTemplatesIn } from '../../sandbox/seed/replyTemplates'
import { memberOf, membersIn, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { removeRows } from '../../sandbox/world'
import { backgroundBriefly, type App, type Start } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { speak } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { tickPatients } from '../support/patientPicker'

const patientBoxes = (app: App) => app.screen.getByRole('article').getByRole('checkbox')

/** The patients who got this text, once for each time. */
const receivers = ({ world }: Sandbox, text: string) =>
  allMessages(world)
    .flatMap(({ content, patientId }) => (content === text ? patientId : []))
    .sort()

const managedBy = ({ world }: Sandbox, teamId: string) =>
  patientsIn(world).filter(
    ({ id, isDeath }) =>
      !isDeath &&
      teamPatientsIn(world).some(
        (row) => row.patientId === id && row.teamId === teamId && row.status === 'Bind',
      ),
  )

const inTeam: Start = { storage: { teamId: TEAM.main } }

async function openKind(app: App, name: string, start?: Start) {
  await app.open('/pages/patient/message/new_batch', start)
  await button(app.screen, new RegExp(`^${name}`)).click()
}

async function send(app: App) {
  await tap(app.screen, '发送')
  await answer(app, '发送')
}

async function openPicker(app: App) {
  await tap(app.screen, /发送给谁/)
  await app.screen.getByRole('dialog').getByText('肿瘤全程管理组').click()
  await expect(patientBoxes(app).first()).toBeVisible()
}

test('whoever may write in no team is told so before the work', async ({ app, screen, sandbox }) => {
  const text = screen.getByRole('textbox', { name: '内容' })
  await openKind(app, '图文', { as: 'member' })
  await expect(text).not.toBeEditable()
  await text.click()
  await app.expectToast('您还没有操作权限，请联系领衔医生')

  memberOf(sandbox.world, TEAM.paid, 'member')?.permissions.push('CustomReply')
  await openKind(app, '图文', { as: 'member' })
  await expect.poll(() => sandbox.received('/team/list').length).toBeGreaterThan(1)
  await text.fill('请按时复查')
})

test('“all but two” of a filtered list get the text, once each @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await openKind(app, '图文')
  await tap(app.screen, '发送')
  await app.expectToast('请输入发送内容')
  await screen.getByRole('textbox').fill('请按时复查')
  await tap(app.screen, '发送')
  await app.expectToast('请选择患者')

  await openPicker(app)
  await screen.getByRole('searchbox').fill('肺癌')
  await screen.getByRole('searchbox').press('Enter')
  const lung = managedBy(sandbox, TEAM.main).filter(({ disease }) => disease?.includes('肺癌'))
  await screen.getByRole('checkbox', { name: '全选' }).click()
  await expect(button(screen, `已选择${lung.length}人`)).toBeVisible()
  const names = await Promise.all([0, 1].map((row) => patientBoxes(app).nth(row).textContent()))
  for (const row of [0, 1]) await patientBoxes(app).nth(row).click()
  await tap(app.screen, '确认')
  await expect(screen.getByText(`共${lung.length - 2}人`)).toBeAttached()

  // When the picker opens again, the same patients are ticked.
  await tap(app.screen, /发送给谁/)
  await expect(button(screen, `已选择${lung.length - 2}人`)).toBeVisible()
  await tap(app.screen, '确认')
  await expect(screen.getByText(`共${lung.length - 2}人`)).toBeAttached()

  await tap(app.screen, '发送')
  await expect(app.page.getByRole('dialog', { name: `发送给${lung.length - 2}名患者？` })).toBeVisible()
  await button(app.page.getByRole('dialog'), '发送').dblclick()
  await app.expectToast('发送成功')
  await app.expectRoute('pages/patient/message/new_batch')
  expect(receivers(sandbox, '请按时复查')).toEqual(
    lung
      .filter(({ name }) => !names.some((text) => text?.startsWith(name)))
      .map(({ id }) => id)
      .sort(),
  )
})

test('a batch message whose reply was lost is sent again only after a question', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const compose = async (count: number) => {
    await screen.getByRole('textbox').fill('明天停诊，请勿来院')
    await openPicker(app)
    for (let at = 0; at < count; at += 1) await patientBoxes(app).nth(at).click()
    await tap(app.screen, '确认')
    await send(app)
  }
  const sent = () => sandbox.received('/im-message/batch-send')
  await app.open('/pages/patient/message/batch?type=Text')
  await loseReply(page, '/im-message/batch-send')
  await compose(1)
  await app.expectToast('可能已提交成功')

  await send(app)
  await answer(app, '暂不发送')
  await expect(screen.getByRole('textbox')).toHaveValue('明天停诊，请勿来院')
  await app.back()
  await answer(app, '不保存')
  await app.visit('/pages/patient/message/batch?type=Text')
  await compose(2)
  await expect(page.getByRole('dialog')).toContainText('的群发可能已经送达')
  expect(sent()).toHaveLength(1)
  await answer(app, '再发一次')
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '明天停诊，请勿来院')).toHaveLength(3)
})

test('an announcement whose reply was lost is asked about, but goes out once a word is corrected', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const announcement = '/pages/patient/message/components/notice'
  await app.open(announcement)
  await screen.getByRole('textbox').fill('明天停诊')
  await loseReply(page, '/notice/send')
  await send(app)
  await app.expectToast('可能已提交成功')
  await app.restart()
  await app.visit(announcement)
  await expect(screen.getByRole('textbox')).toHaveValue('明天停诊')
  await send(app)
  await expect(page.getByRole('dialog')).toContainText('的公告可能已经送达')
  await answer(app, '暂不发送')
  expect(sandbox.received('/notice/send')).toHaveLength(1)
  await screen.getByRole('textbox').fill('周二停诊')
  await send(app)
  await app.expectToast('发送成功')
})

test('an announcement to a team that has just been deleted is refused, and then goes to the others', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const team = requireRow(teamsIn(sandbox.world), TEAM.empty)
  await app.open('/pages/patient/message/components/notice')
  await screen.getByRole('textbox').fill('明天停诊')
  await tap(screen, '发送')
  await expect(page.getByRole('dialog')).toContainText(team.teamName)
  team.deleted = true
  await answer(app, '发送')
  await app.expectToast('该团队已删除')
  expect(receivers(sandbox, '明天停诊')).toEqual([])

  await expect(screen.getByRole('checkbox', { name: team.teamName })).toHaveCount(0)
  await send(app)
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '明天停诊')).toContain(PATIENT.lung)
})

test('“全选” reaches those on pages that were never loaded, and nobody who is not offered', async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const model = requireRow(patientsIn(world), PATIENT.lung)
  const membership = requireRow(teamPatientsIn(world), teamPatientId(model.id, TEAM.main))
  for (let number = 1; number <= 110; number++) {
    const patientId = `patient-extra-${number}`
    patientsIn(world).push({ ...model, id: patientId, name: `患者${number}` })
    teamPatientsIn(world).push({ ...membership, id: teamPatientId(patientId, TEAM.main), patientId })
  }
  const offered = managedBy(sandbox, TEAM.main).filter(({ id }) => id !== PATIENT.bowel)
  await app.open('/pages/patient/message/batch?type=Text', { storage: { currentPatientId: PATIENT.bowel } })
  await screen.getByRole('textbox').fill('请按时复查')
  await openPicker(app)
  await screen.getByRole('checkbox', { name: '全选' }).click()
  await expect(button(screen, `已选择${offered.length}人`)).toBeVisible()
  const unticked = await screen.getByRole('article').first().getAttribute('aria-label')
  await patientBoxes(app).first().click()
  await tap(app.screen, '确认')
  await app.expectRoute('pages/patient/message/batch')
  await tap(app.screen, '发送')
  await answer(app, '发送')

  await app.expectToast('发送成功')
  const chosen = offered.flatMap(({ id, name }) => (name === unticked ? [] : id))
  expect(receivers(sandbox, '请按时复查')).toEqual(chosen.sort())
})

test('who dies or leaves the team after being chosen gets neither a message nor a plan', async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const choose = async (opener: string | RegExp, ...names: string[]) => {
    await tap(screen, opener)
    await tickPatients(app, ...names)
    await tap(screen, '确认')
  }
  const die = (id: string) => void (requireRow(patientsIn(world), id).isDeath = true)
  await openKind(app, '图文', inTeam)
  await screen.getByRole('textbox').fill('祝您早日康复')
  await choose(/发送给谁/, '石决明', '杜远志', '林半夏')
  die(PATIENT.stomach)
  requireRow(teamPatientsIn(world), teamPatientId(PATIENT.bowel, TEAM.main)).status = 'UnBind'
  await tap(screen, '发送')
  await app.expectToast('石决明（67岁）已去世，杜远志（63岁）已离开团队，已从名单中移除')
  await send(app)
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '祝您早日康复')).toEqual([PATIENT.lung])

  await app.visit(`/pages/management-plan/add-patient?planId=${PLAN.unused}`)
  await tap(screen, /跟进医生/)
  await screen.getByRole('option', { name: '苏婉清' }).click()
  await choose('添加患者', '夏青黛', '林半夏')
  die(PATIENT.newcomer)
  await tap(screen, '确定')
  await app.expectToast('夏青黛（39岁）已去世')
  removeRows(membersIn(world), ({ teamId, userId }) => teamId === TEAM.main && userId === 'member')
  await backgroundBriefly(app.page)
  await expect(screen.getByRole('button', { name: /跟进医生/ })).toContainText('请选择')

  await app.visit('/pages/patient/warning/patients?handler=plan')
  await tickPatients(app, '欧阳迷迭香', '林半夏')
  await tap(screen, '下一步')
  await tap(screen, /选择管理计划/)
  await screen.getByRole('option', { name: '肿瘤术后康复随访计划' }).click()
  await tap(screen, /跟进医生/)
  await screen.getByRole('option', { name: '林知远' }).click()
  die(PATIENT.longName)
  await tap(screen, '确定')
  await app.expectToast(/^欧阳迷迭香.*已去世/m)
  await expect(screen.getByRole('dialog')).toContainText('林半夏')
  expect(sandbox.received('/management-plan/patient/bind')).toEqual([])
})

test('a patient whose page was just open is offered in the picker like the others', async ({
  app,
  screen,
}) => {
  await app.open('/pages/patient/list', { storage: { teamId: TEAM.main } })
  const name = (await screen.getByRole('article').first().getAttribute('aria-label')) ?? ''
  await screen.getByText(name, { exact: true }).click()
  await app.expectRoute('pages/patient/detail')
  await app.back()
  await app.expectRoute('pages/patient/list')
  await app.visit('/pages/patient/warning/patients_select?handler=batch')
  await expect(screen.getByRole('checkbox', { name })).toBeVisible()
})

const tickFirst = (opener: string, tab: string, confirm: string) => async (app: App) => {
  await tap(app.screen, opener)
  await app.screen.getByText(tab).click()
  await app.screen.getByRole('checkbox').first().click()
  await tap(app.screen, confirm)
  await expect(app.screen.getByText(/^已选..：$/)).toBeVisible()
}

async function record(app: App) {
  await speak(app)
  await app.expectToast('录制完成')
}

const CONTENTS = [
  ['语音', record, 'Voice', expect.stringMatching(/^http/)],
  ['患教', tickFirst('选择患教', '我的患教', '确定'), 'PatientEducation', undefined],
  ['量表', tickFirst('选择量表', '公共量表', '确认选择'), 'CommonScale', {}],
  ['问卷', tickFirst('选择问卷', '公共问卷', '确认选择'), 'Questionnaire', {}],
] as const

for (const [kind, compose, msgType, messageContent] of CONTENTS) {
  test(`${msgType} goes to the ticked patient alone`, async ({ app, screen, sandbox }) => {
    await openKind(app, kind, inTeam)
    await compose(app)
    await tap(app.screen, /发送给谁/)
    await tickPatients(app, '林半夏')
    await tap(app.screen, '确认')
    await expect(screen.getByText('共1人')).toBeVisible()
    await expect(button(screen, /发送给谁\s*已选1人/)).toBeVisible()
    const before = new Set(allMessages(sandbox.world))
    await tap(app.screen, '发送')
    await expect(app.page.getByRole('dialog')).toContainText('林半夏')
    await answer(app, '发送')

    await app.expectRoute('pages/patient/message/new_batch')
    const delivered = allMessages(sandbox.world).filter((message) => !before.has(message))
    expect(delivered).toMatchObject([{ patientId: PATIENT.lung }])
    const [sent] = sandbox.received('/im-message/batch-send')
    expect(sent).toMatchObject({ msgType, isCheckAll: false })
    expect(sent?.messageContent).toEqual(messageContent)
    await expect.poll(() => app.stored('scale_mass')).toBeUndefined()
  })
}

test('a recording that still uploads is not dropped without a question', async ({ app, screen, sandbox }) => {
  await openKind(app, '语音', inTeam)
  await interrupt(sandbox, '/oss', () => speak(app))
  await app.back()
  await answer(app, '继续填写')
  sandbox.control('release')
  await app.expectToast('录制完成')
  await expect(button(screen, /播放语音/)).toBeVisible()
})

test('a template asks before it replaces the text', async ({ app, screen, page }) => {
  await openKind(app, '图文')
  await screen.getByRole('textbox').fill('下周停诊')
  await tap(app.screen, '选择模板')
  await app.expectRoute('pages/reply-template/list')
  await screen.getByText('来院复查请看这两张图。').click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.getByRole('dialog', { name: '确定覆盖当前内容？' }).getByRole('button', { name: '确定' }).click()
  await expect(screen.getByRole('textbox')).not.toHaveValue(/^(下周停诊)?$/)
})

test('a sent text is kept as the team’s template when asked', async ({ app, screen, sandbox }) => {
  await openKind(app, '图文', inTeam)
  await screen.getByRole('textbox').fill('下周停诊')
  await screen.getByRole('checkbox', { name: '保存到模板' }).click()
  await tap(app.screen, /发送给谁/)
  await patientBoxes(app).first().click()
  await tap(app.screen, '确认')
  await expect(screen.getByText('共1人')).toBeVisible()
  sandbox.control('failNext', { path: '/reply-template/add' })
  await send(app)
  await app.expectRoute('pages/patient/message/new_batch')
  // No other toast follows this one.
  await app.expectToast(/消息已发送，但模板可能未保存$/)
  const template = { teamId: TEAM.main, templateType: 'Team', content: '下周停诊' }
  expect(sandbox.received('/reply-template/add')).toMatchObject([{ model: template }])
  expect(receivers(sandbox, '下周停诊')).toHaveLength(1)
})

test('a template whose reply was lost is there once, and the message is no draft by then', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const compose = async (text: string) => {
    await screen.getByRole('textbox').fill(text)
    await screen.getByRole('checkbox', { name: '保存到模板' }).click()
    await tap(app.screen, /发送给谁/)
    await patientBoxes(app).first().click()
    await tap(app.screen, '确认')
  }
  const templates = (text: string) =>
    replyTemplatesIn(sandbox.world).filter(({ content }) => content === text)
  await openKind(app, '图文', inTeam)
  await compose('下周停诊')
  await loseReply(page, '/reply-template/add')
  await send(app)
  await app.expectRoute('pages/patient/message/new_batch')
  expect(templates('下周停诊')).toHaveLength(1)

  // The app ends while the template is being saved. The message has gone out by then, and is no longer a draft.
  await tap(app.screen, /^图文/)
  await compose('元旦照常')
  await interrupt(sandbox, '/reply-template/add', () => send(app))
  await expect.poll(() => receivers(sandbox, '元旦照常')).toHaveLength(1)
  await expect.poll(() => app.stored('form-batch-Text')).toBeUndefined()
  await app.restart()
  sandbox.control('release')
  await app.visit('/pages/patient/message/batch?type=Text')
  await expect(screen.getByRole('textbox')).toHaveValue('')
})

test('back during a send closes the page only if the server accepts the announcement', async ({
  app,
  screen,
  sandbox,
}) => {
  const sendAndLeave = async (refusal = '') => {
    await interrupt(sandbox, '/notice/send', () => send(app))
    await app.back()
    await expect(app.page.getByRole('dialog')).toHaveCount(0)
    sandbox.control('release', { refusal })
  }
  await openKind(app, '公告')
  await screen.getByRole('textbox').fill('下周停诊')
  await expect(screen.getByRole('checkbox', { name: /\(默认\)/ })).toBeChecked()
  await sendAndLeave('服务繁忙')
  await app.expectToast('服务繁忙')
  await expect(screen.getByRole('textbox')).toHaveValue('下周停诊')
  await sendAndLeave()
  await app.expectRoute('pages/patient/message/new_batch')
  await tap(app.screen, /^公告/)
  await expect(screen.getByRole('textbox')).toHaveValue('')
})

test('a draft survives leaving until it is discarded', async ({ app, screen }) => {
  await openKind(app, '图文')
  await screen.getByRole('textbox').fill('下周停诊')
  await app.back()
  await answer(app, '保存')
  await tap(app.screen, /^图文/)
  await expect(screen.getByRole('textbox')).toHaveValue('下周停诊')
  await tap(app.screen, '返回')
  await answer(app, '不保存')
  await tap(app.screen, /^图文/)
  await expect(screen.getByRole('textbox')).toHaveValue('')
})

test('an announcement goes once on a double tap, to the ticked teams', async ({ app, screen, sandbox }) => {
  await openKind(app, '公告')
  await screen.getByRole('textbox').fill('元旦门诊照常')
  await expect(screen.getByRole('checkbox', { name: /\(默认\)/ })).toBeChecked()
  await screen.getByRole('checkbox', { name: '全选' }).click()
  await tap(app.screen, '发送')
  await app.expectToast('请选择管理团队')
  await screen.getByRole('checkbox', { name: /\(默认\)/ }).click()
  await tap(app.screen, '发送')
  await expect(app.page.getByRole('dialog', { name: '发送给这1个团队的所有患者？' })).toBeVisible()
  await button(app.page.getByRole('dialog'), '发送').dblclick({ delay: 80 })

  await app.expectToast('发送成功')
  await expect(button(app.screen, /^公告/)).toBeVisible()
  expect(receivers(sandbox, '元旦门诊照常')).toEqual(
    managedBy(sandbox, TEAM.main)
      .map(({ id }) => id)
      .sort(),
  )
})

test('a questionnaire and a voice template come back from their lists and are sent', async ({
  app,
  screen,
  sandbox,
}) => {
  async function sendToOnePatient() {
    await openPicker(app)
    await patientBoxes(app).first().click()
    await tap(app.screen, '确认')
    await send(app)
    await app.expectRoute('pages/patient/message/new_batch')
  }

  await openKind(app, '问卷')
  await tap(app.screen, '选择问卷')
  await screen.getByText('公共问卷').click()
  await screen.getByRole('checkbox', { name: '服药情况问卷' }).click()
  await tap(app.screen, '确认选择')
  await expect(screen.getByRole('listitem')).toContainText('服药情况问卷')
  await sendToOnePatient()

  await tap(app.screen, /^语音/)
  await tap(app.screen, '选择模板')
  await screen.getByText('化疗后注意事项').click()
  await app.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await sendToOnePatient()

  expect(sandbox.received('/im-message/batch-send')).toMatchObject([
    { msgType: 'Questionnaire' },
    { msgType: 'Voice', messageContent: expect.stringContaining('/oss/'), msgExtData: { voiceTime: 4 } },
  ])
})
