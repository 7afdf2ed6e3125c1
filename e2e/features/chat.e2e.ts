import type { Unsent } from '@/features/chat/outbox/api'
import type { Route } from '@/urls/pageTable'
import { postMessage } from '../../sandbox/chat/post'
import { rewritingIn } from '../../sandbox/engine/faults'
import { endInquiry, inquiryOfChat } from '../../sandbox/orders/inquiries'
import { MINUTE, timeText } from '../../sandbox/seed/dates'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT } from '../../sandbox/seed/patients'
import { recordsIn, uploadsIn } from '../../sandbox/seed/records'
import { roomId, roomOf } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import { connectionsIn, isWatching } from '../../sandbox/socket'
import { answer, button } from '../support/buttons'
import { pickFromMessageMenu, menuOf, openChat, scrollByHand, scrollUntil } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { moveServerClock } from '../support/serverClock'

const LUNG = { teamId: TEAM.main, patientId: PATIENT.lung }
const LONG_ROOM = roomId(TEAM.main, PATIENT.bowel)

test('messages, receipts and withdrawals arrive live, and only in their own room @main-road', async ({
  app,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  sandbox.control('patientWrites', { patient: PATIENT.bowel, text: '别的患者' })
  postMessage(sandbox.world, LUNG, { from: 'doctor', msgType: 'Text', content: '多喝水<br/>注意休息' })
  const own = log.getByRole('article').filter({ hasText: '多喝水' })
  await expect(own).toContainText('未读')
  sandbox.control('patientReads', {})
  await expect(own).toContainText('已读')

  sandbox.control('patientWrites', { text: '发错了' })
  await expect(log.getByText('发错了')).toBeInViewport()
  sandbox.control('patientWithdraws', {})
  await expect(log.getByRole('article').last()).toHaveText('"林半夏" 撤回了一条消息')
  await expect(log).not.toContainText(/发错了|别的患者/)

  sandbox.control('patientSendsVoice', { seconds: 9 })
  await log.getByRole('button', { name: '播放语音 9秒' }).click()
  await expect(log.getByRole('button', { name: '停止语音 9秒' })).toBeVisible()
  await log.getByRole('button', { name: '转文字' }).last().click()
  await expect(log.getByText('这几天感觉好多了')).toBeInViewport()

  sandbox.control('patientSendsPicture', {})
  await log.getByRole('article').last().getByRole('img', { name: '图片', exact: true }).click()
  await expect(app.screen.getByRole('dialog', { name: '图片预览' })).toContainText('2/2')
  await app.back()
  await expect(app.screen.getByRole('dialog')).toBeHidden()
  await app.expectRoute('pages/inquiry/index')
})

test('paging back and new messages leave the reading position alone', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  const log = await openChat(app, sandbox, { patient: PATIENT.bowel })
  await expect(log.getByText('想先订好车票')).toBeInViewport()
  await interrupt(sandbox, '/im-message/list', () => scrollByHand(log, -100_000))
  await expect(screen.getByText('正在加载中')).toBeVisible()
  const read = log.getByText('第20次随访')
  const top = async () => (await read.boundingBox())?.y ?? NaN
  const before = await top()
  await log.evaluate((list) => (list.onscroll = () => list.setAttribute('data-moved', '')))
  sandbox.control('release', {})
  await expect(log.getByText('第19次随访')).toBeAttached()
  await expect.poll(async () => Math.abs((await top()) - before)).toBeLessThan(1)

  // Until the list has come to rest, it keeps its distance from the end, so a new row would move it.
  await expect(log).toHaveAttribute('data-moved')
  await page.clock.fastForward(200)
  sandbox.control('patientWrites', { patient: PATIENT.bowel, text: '还在吗' })
  await expect(screen.getByRole('button', { name: '您有新消息' })).toBeVisible()
  expect(Math.abs((await top()) - before)).toBeLessThan(1)
  await screen.getByRole('button', { name: '您有新消息' }).click()
  await expect(log.getByText('还在吗')).toBeInViewport()
  await expect(screen.getByRole('button', { name: '您有新消息' })).toBeHidden()

  for (let count = 1; count <= 40; count++) {
    sandbox.control('patientWrites', { patient: PATIENT.bowel, text: `连发${count}<br/>第二行` })
  }
  await expect(log.getByText('连发40')).toBeInViewport({ ratio: 1 })
})

test('a chat opened at an old message loads older and newer ones on scrolling', async ({ app, sandbox }) => {
  const [anchor, next] = messagesOf(sandbox.world, LONG_ROOM).slice(28)
  const log = await openChat(app, sandbox, { patient: PATIENT.bowel, lastId: anchor?.id })
  await expect(log.getByText('第7次随访')).toBeAttached()
  await expect(log.getByText('第8次随访')).toBeInViewport()

  const room = { teamId: TEAM.main, patientId: PATIENT.bowel }
  postMessage(sandbox.world, room, { from: 'patient', msgType: 'Withdraw', withdrawMessageId: next?.id })
  await expect(log.locator(`[id="toBottom${next?.id}"]`)).toHaveCount(0)
  await expect(log).not.toContainText('撤回了一条消息')

  await scrollUntil(log, log.getByText('第1次随访'))
  await scrollUntil(log, log.getByText('撤回了一条消息'), 'down')
})

test('the unread pill leads to the first unread message', async ({ app, screen, sandbox }) => {
  for (let count = 1; count <= 25; count++) {
    sandbox.control('patientWrites', { patient: PATIENT.stomach, text: `留言${count}。` })
  }
  const log = await openChat(app, sandbox, { patient: PATIENT.stomach })
  await screen.getByRole('button', { name: '查看未读消息' }).click()
  await expect(log.getByText('留言1。')).toBeInViewport()
  expect(sandbox.received('/im-message/mark-read')).toHaveLength(1)
})

test('what was said while the socket was down appears once and in order', async ({ app, sandbox }) => {
  const log = await openChat(app, sandbox, { patient: PATIENT.stomach })
  const write = (text: string) => sandbox.control('patientWrites', { patient: PATIENT.stomach, text })
  await interrupt(sandbox, '/im-message/list', () => {
    sandbox.control('dropSocket', {})
    write('留言1')
    write('留言2')
  })
  write('留言3')
  await expect(log.getByText('留言3')).toBeVisible()
  sandbox.control('release', {})
  await expect(log.getByText(/^留言/)).toHaveText(['留言1', '留言2', '留言3'])
})

test('writing in a chat whose messages failed to load loads them', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home', { storage: { 'search_im_step1-guide': 'true' } })
  sandbox.control('failNext', { path: '/im-message/list' })
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`)
  await expect(screen.getByText('重新加载')).toBeVisible()
  sandbox.control('failNext', { path: '/im-message/list' })
  await screen.getByLabel('消息内容').fill('收到')
  await expect.poll(() => sandbox.received('/im-message/list')).toHaveLength(2)
  await button(screen, '发送').click()
  await answer(app, '发给患者')
  await expect(screen.getByRole('log').getByRole('article').last()).toContainText('收到')
})

test('a socket that died without a word loses no message', async ({ app, page, sandbox }) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  const writeUnheard = (text: string) => {
    sandbox.control('silenceSocket')
    sandbox.control('patientWrites', { text })
  }
  writeUnheard('我现在呼吸困难')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(log.getByText('我现在呼吸困难')).toBeInViewport()
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)

  writeUnheard('现在好一些了')
  await page.clock.fastForward(10_000)
  await expect(log.getByText('现在好一些了')).toBeInViewport()

  // The last message that the app knows is withdrawn, so the server can't continue the list from it.
  sandbox.control('silenceSocket')
  sandbox.control('patientWithdraws')
  writeUnheard('又喘不上气了')
  await page.clock.fastForward(10_000)
  await expect(log.getByText('又喘不上气了')).toBeInViewport()
  await expect(log.getByText('现在好一些了')).toBeHidden()
})

test('a link to a withdrawn message says so and opens the chat at its end', async ({ app, sandbox }) => {
  const lastId = sandbox.control('patientWrites', { text: '发错了' })
  postMessage(sandbox.world, LUNG, {
    from: 'doctor',
    msgType: 'Text',
    content: '没关系',
    messageScene: 'Reply',
    referenceMessageId: lastId,
    referenceMessageType: 'Text',
    msgExtData: { content: '林半夏：发错了' },
  })
  sandbox.control('patientWithdraws')
  const log = await openChat(app, sandbox, { lastId })
  await app.expectToast('该消息已撤回或删除')
  await expect(log.getByText('撤回了一条消息').last()).toBeInViewport()
  await expect(log).toContainText('引用的消息已经被撤回')
  await expect(log).not.toContainText('发错了')
})

test('撤回 is offered in its time only, also on a phone whose clock is fast', async ({
  app,
  page,
  sandbox,
}) => {
  const LATER = 11 * MINUTE
  await page.clock.install({ time: Date.now() + LATER })
  const log = await openChat(app, sandbox)
  for (const content of ['多喝水', '少喝酒'])
    postMessage(sandbox.world, LUNG, { from: 'doctor', msgType: 'Text', content })
  await pickFromMessageMenu(app, log.getByText('少喝酒'), '撤回')
  await expect(log).toContainText('您撤回了一条消息')

  moveServerClock(sandbox, LATER)
  await page.clock.setSystemTime(Date.now() + 2 * LATER)
  await expect(await menuOf(app, log.getByText('多喝水'))).toHaveText(['复制', '引用', '存为模板'])
})

test('a dropped socket shows no toast, and a later message appears by itself', async ({ app, sandbox }) => {
  const log = await openChat(app, sandbox)
  const toasts = await app.page.evaluateHandle(() => {
    const shown: unknown[] = []
    new MutationObserver(() => {
      const toast = document.querySelector('[role=status]:not([data-route] *)')
      if (toast) shown.push(toast.textContent)
    }).observe(document.body, { childList: true, subtree: true })
    return shown
  })
  sandbox.control('dropNext', { path: '/im/message/getWebSocketUrl' })
  sandbox.control('dropSocket', {})
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(0)
  await expect.poll(() => connectionsIn(sandbox.world), { timeout: 15_000 }).toHaveLength(1)
  sandbox.control('patientWrites', { text: '今天不拉肚子了' })
  await expect(log.getByText('今天不拉肚子了')).toBeInViewport()
  expect(await toasts.jsonValue()).toEqual([])
})

test('a picture is swiped to, turned, saved and its code followed; the back key closes only the viewer', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  sandbox.control('patientSendsPicture', { qrCode: `${sandbox.url}/sandbox/reading` })
  const log = await openChat(app, sandbox)
  await log.getByRole('img', { name: '图片', exact: true }).first().click()
  const viewer = screen.getByRole('dialog', { name: '图片预览' })
  const tool = (name: string) => viewer.getByRole('button', { name, exact: true })
  await expect(viewer).toContainText('1/2')
  await expect(tool('二维码')).toBeHidden()

  const phone = await page.context().newCDPSession(page)
  await expect(viewer.locator('img').first()).toBeVisible()
  for (const [type, x] of [
    ['touchStart', 320],
    ['touchMove', 200],
    ['touchMove', 60],
  ] as const) {
    await phone.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y: 300 }] })
  }
  await phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(viewer).toContainText('2/2')

  await tool('向右旋转').click()
  const turned = viewer.locator('img[src$="rotate,90"]')
  await expect(turned).toBeInViewport()
  await expect
    .poll(() => turned.evaluate((img: HTMLImageElement) => img.naturalWidth > img.naturalHeight))
    .toBe(true)
  const download = page.waitForEvent('download')
  await tool('保存').click()
  await download
  await app.expectToast('保存成功')

  await tool('二维码').click()
  await expect(screen.frameLocator('iframe').getByText('靶向药皮疹怎么办')).toBeVisible()
  await app.back()
  await expect(viewer).toContainText('2/2')
  await app.back()
  await expect(viewer).toBeHidden()
  await expect(log).toBeVisible()
})

test("a deceased patient's chat is only read", async ({ app, screen }) => {
  await app.open(`/pages/patient/detail?patientId=${PATIENT.dead}&teamId=${TEAM.main}`, {
    storage: { 'search_im_step1-guide': 'true' },
  })
  await screen.getByRole('button', { name: '聊天记录' }).click()
  await expect(screen.getByRole('log').getByRole('article').last()).toBeVisible()
  await expect(screen.getByRole('button', { name: '预警与反馈' })).toBeVisible()
  await expect(screen.getByRole('button', { name: /快捷回复|更多功能/ })).toHaveCount(0)
})

test('withdrawing a reminder of a plan first warns that the plan will not send it again', async ({
  app,
  page,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const content = '请于近期回院找我复查'
  postMessage(sandbox.world, LUNG, { from: 'doctor', msgType: 'BackHospital', content })
  await pickFromMessageMenu(app, log.getByText(content).last(), '撤回')
  await expect(page.getByRole('dialog')).toContainText('撤回后，管理计划不会再发送该提醒')
  expect(sandbox.received('/im-message/withdraw')).toEqual([])
  await answer(app, '撤回')
  await expect(log.getByRole('article').last()).toHaveText('您撤回了一条消息')
})

/** A property that only this message has, its button, the page that the button opens, and a text on that page. */
const CARD_TAPS: [holds: string, button: string, Route, shows: string][] = [
  ['referMessage', '症状反馈：', 'pages/management-plan/scale-record-detail', '皮疹'],
  ['indications', '查看更多', 'pages/im/symptom-scale-list', '皮疹'],
  ['CommonScale', '请填写', 'pages/management-plan/scale-record-detail', '焦虑'],
  ['Questionnaire', '请填写', 'pages/management-plan/scale-record-detail', '服药'],
  ['Recommend1v1Inquiry', '推荐个人诊室', 'pages/inquiry/select-physician-detail', '林知远'],
  ['RecommendMDTInquiry', '接诊金额', 'pages/team/mdtTeamDetail', '团队介绍'],
  ['diagnosisTypeDesc', '查看详情', 'pages/patient/info', '上传记录'],
  ['MedicalRecordUploadRemind', '病历上传提醒', 'pages/patient/info', '上传记录'],
  ['MedicalAdvice', '查看详情', 'pages/picView', '门诊病历'],
  ['PrescriptionAdd', '查看详情', 'pages/picView', '电子处方'],
  ['PrescriptionAuditReject', '查看详情', 'pages/picView', '电子处方'],
  ['chiefComplaint', '查看详情', 'pages/inquiry/disease-describe', '既往史'],
  ['PatientEducation', '靶向药', 'pages/article/teaching-detail', '靶向'],
  ['File', '胸部', 'pages/inquiry/pdf-view', '胸部增强CT'],
  ['ActionCard', '查看详情', 'pages/inquiry/pdf-view', '随访小结'],
  ['PatientInfoEdit', '请完善', 'pages/patient/info', '基础档案'],
  ['UploadMedicalRecord', '上传', 'pages/patient/info', '上传记录'],
  ['PatientInfoSubmit', '林半夏的资料', 'pages/patient/detail', '林半夏'],
]

for (const [holds, name, route, shows] of CARD_TAPS) {
  test(`"${name}" of the seeded ${holds} message leads to ${route}`, async ({ app, screen, sandbox }) => {
    const seeded = messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung))
    const lastId = seeded.find((message) => JSON.stringify(message).includes(`"${holds}"`))?.id
    const card = (await openChat(app, sandbox, { lastId })).locator(`[id="toBottom${lastId}"]`)
    await card.getByRole('button', { name }).or(card.getByRole('link', { name })).click()
    await app.expectRoute(route)
    await expect(screen).toContainText(shows)
  })
}

test('a Word file is handed to the phone, which opens or saves it; a program is not', async ({
  app,
  page,
  sandbox,
}) => {
  await app.provide('files', () => ({ open: async () => {} }))
  await page.route('**/plan.docx', (route) => route.fulfill({ body: 'Word' }))
  const log = await openChat(app, sandbox)
  const file = { name: '复诊安排.docx', fileType: 'Word' }
  const content = `${sandbox.url}/plan.docx`
  postMessage(sandbox.world, LUNG, { from: 'patient', msgType: 'File', content, msgExtData: file })
  await log.getByRole('button', { name: '复诊安排.docx' }).click()
  await expect.poll(() => app.provided('files.open')).toEqual([[{}, '复诊安排.docx']])
  await app.expectRoute('pages/inquiry/index')

  const program = { name: '报告\u202efdp.apk', fileType: 'PDF' }
  postMessage(sandbox.world, LUNG, { from: 'patient', msgType: 'File', content, msgExtData: program })
  await log.getByRole('button', { name: '报告fdp.apk' }).click()
  await app.expectToast('不能打开')
  expect(app.provided('files.open')).toHaveLength(1)
})

test("a patient's message is recorded as an adverse event", async ({ app, sandbox }) => {
  await pickFromMessageMenu(app, (await openChat(app, sandbox)).getByText('一天三次'), '记录AE')
  await app.expectRoute('pages/patient/add-ae')
})

test('markup in a message, a name or a link is only text', async ({ app, sandbox }) => {
  const log = await openChat(app, sandbox)
  const markup = '<img src=x onerror="throw 1"><b>粗</b>&amp;'
  const link = `${sandbox.url}/sandbox/reading?a="onclick=1&iscustom=true`
  postMessage(sandbox.world, LUNG, {
    from: 'patient',
    msgType: 'Text',
    senderName: '<i>名</i>',
    content: `${markup} ${link}`,
  })
  const row = log.getByRole('article').last()
  await expect(row).toContainText(markup)
  await expect(row).toContainText('<i>名</i>')
  await row.getByRole('link').click()
  await app.expectRoute('pages/webview')
})

test('a link in a chat to a page of the app opens that page instead of a web frame', async ({
  app,
  page,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  for (const articles of ['?iscustom=1#/pages/article/teaching-list', 'pages/article/teaching-list']) {
    sandbox.control('patientWrites', { text: `看这篇 ${sandbox.url}/${articles}` })
    await log.getByRole('link', { name: `${sandbox.url}/${articles}` }).click()
    await app.expectRoute('pages/article/teaching-list')
    await expect(page.locator('iframe')).toHaveCount(0)
    await app.back()
  }

  const report = `${sandbox.url}/pages/user/summary?isMySelf=false&userId=doctor`
  sandbox.control('patientWrites', { text: report })
  await log.getByRole('link', { name: report }).click()
  await expect(page.frameLocator('iframe').getByText('上滑开启')).toBeVisible()
  await app.back()

  sandbox.control('patientWrites', { text: sandbox.url })
  await log.getByRole('link', { name: sandbox.url, exact: true }).click()
  await app.expectRoute('pages/home')
})

test('the cards of the seeded room open their documents, records and history', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  await scrollUntil(log, log.getByRole('button', { name: '查看团队全部医生' }))
  await log.getByRole('button', { name: '查看团队全部医生' }).click()
  await expect(log.getByText('陆云帆')).toBeVisible()

  await scrollUntil(log, log.getByRole('button', { name: '查看数据' }))
  await log.getByRole('button', { name: '查看数据' }).click()
  await screen.getByRole('dialog').getByRole('button', { name: /CT/ }).click()
  await app.expectRoute('pages/patient/recorddetail/detail')
  await app.back()
  await screen.getByRole('button', { name: '取消' }).click()

  const download = page.waitForEvent('download')
  await log.getByRole('button', { name: '报告日期确认为' }).click()
  expect((await download).suggestedFilename()).toMatch(/\.pdf$/)

  await scrollUntil(log, log.getByRole('link', { name: '视频通话' }))
  const call = page.context().waitForEvent('page')
  await log.getByRole('link', { name: '视频通话' }).click()
  await expect(await call).toHaveURL(/video-call/)
  await (await call).close()

  await scrollUntil(log, log.getByRole('button', { name: '赠予1条' }))
  await log.getByRole('button', { name: '赠予1条' }).click()
  await app.expectToast('赠予成功')

  await scrollUntil(log, log.getByRole('button', { name: '[放疗随访组]的聊天记录' }))
  await log.getByRole('button', { name: '[放疗随访组]的聊天记录' }).click()
  await expect(screen.getByRole('heading', { name: '放疗随访组的聊天记录' })).toBeVisible()
})

test('the history lists newest first, page by page, and leaves the current team alone', async ({
  app,
  screen,
}) => {
  await app.open(`/pages/inquiry/chat-record?team_id=${TEAM.main}&patient_id=${PATIENT.bowel}&oldName=旧团队`)
  const rows = screen.getByRole('article')
  await expect(rows).toHaveCount(25)
  await expect(rows.first()).toContainText('想先订好车票')
  await rows.last().scrollIntoViewIfNeeded()
  await expect(rows).toHaveCount(50)
  await expect(screen).not.toContainText('已读')
  expect(await app.stored('teamId')).not.toBe(TEAM.main)
})

test('an inquiry counts down from the first reply and ends with its order, or if nobody accepts it', async ({
  app,
  screen,
  sandbox,
}) => {
  const clinic = { teamId: TEAM.personal, patientId: PATIENT.newcomer }
  const log = await openChat(app, sandbox, { team: clinic.teamId, patient: clinic.patientId })
  await expect(log).toContainText('回复消息，即开始本次问诊')
  postMessage(sandbox.world, clinic, { from: 'doctor', msgType: 'Text', content: '您好' })
  await expect(log).toContainText('问诊开始')
  await expect(screen.getByText('剩余问诊时长：')).toContainText(/\d\d:\d\d:\d\d/)
  sandbox.control('cancelInquiry', {})
  await expect(log).toContainText('本次问诊已取消')
  await expect(screen.getByText('问诊中')).toBeHidden()

  sandbox.control('placeInquiry', { patientId: clinic.patientId })
  await expect(screen.getByText('问诊中')).toBeVisible()
  const expired = inquiryOfChat(sandbox.world, clinic.teamId, clinic.patientId)
  if (expired) expired.status = 'AutoCancel'
  postMessage(sandbox.world, clinic, { from: 'system', msgType: 'InquiryCancel', content: '费用已退回' })
  await expect(log).toContainText('费用已退回')
  await expect(screen.getByText('问诊中')).toBeHidden()
})

test('“数量未知” shows only if there is a warning and the server sends no number', async ({
  app,
  screen,
  sandbox,
}) => {
  let list: object[] = []
  rewritingIn(sandbox.world).rewrite = (reply, path) =>
    path === '/earlyWarningRecord/list4Sort' ? { page: 1, list } : path === '/form/record/count' ? {} : reply
  const unknown = screen.getByRole('img', { name: '数量未知' })
  await openChat(app, sandbox)
  await app.page.waitForLoadState('networkidle')
  await expect(unknown).toHaveCount(0)
  list = [{ id: 'warning' }]
  await openChat(app, sandbox)
  await expect(unknown).toBeVisible()
})

test('an older inquiry that has ended does not close the chat of the one on the screen', async ({
  app,
  screen,
  sandbox,
}) => {
  const asked = () => sandbox.received('/trade/get-by-patient').length
  await openChat(app, sandbox, { team: TEAM.personal })
  await expect(screen.getByText('问诊中')).toBeVisible()
  await app.visit('/pages/contact')
  const before = asked()
  const data = { id: INQUIRY.refill, status: 'DoctorComplete' }
  const json = JSON.stringify({ success: true, code: 0, data })
  sandbox.control('answerNext', { path: '/trade/get-by-patient', json })
  await app.back()
  await expect.poll(asked).toBeGreaterThan(before)
  await screen.getByLabel('消息内容').fill('今天还发烧吗？')
  await button(screen, '发送').click()
  await expect(screen.getByRole('log')).toContainText('今天还发烧吗？')
})

test('an inquiry that did not load with its chat, or after it has changed, comes by itself', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/trade/get-by-patient'
  const clinic = { teamId: TEAM.personal, patientId: PATIENT.newcomer }
  await page.clock.install()
  await app.open('/pages/home', { storage: { 'search_im_step1-guide': 'true' } })
  sandbox.control('dropNext', { path })
  await app.visit(`/pages/inquiry/index?team_id=${clinic.teamId}&patient_id=${clinic.patientId}`)
  await expect(screen.getByRole('log')).toContainText('回复消息，即开始本次问诊')
  await page.clock.fastForward(10_000)
  await expect(screen.getByText('问诊中')).toBeVisible()

  sandbox.control('dropNext', { path })
  postMessage(sandbox.world, clinic, { from: 'doctor', msgType: 'Text', content: '您好' })
  await expect.poll(() => sandbox.received(path).length).toBeGreaterThan(2)
  await page.clock.fastForward(10_000)
  await expect(screen.getByText('剩余问诊时长：')).toBeVisible()
})

test('what was typed as an inquiry ends can be copied, and is gone in the next one', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const clinic = { teamId: TEAM.personal, patientId: PATIENT.newcomer }
  const box = screen.getByLabel('消息内容')
  const unsent = screen.getByRole('complementary').filter({ hasText: '未发送' })
  await openChat(app, sandbox, { team: clinic.teamId, patient: clinic.patientId })
  postMessage(sandbox.world, clinic, { from: 'doctor', msgType: 'Text', content: '您好' })
  await expect(screen.getByText('剩余问诊时长：')).toBeVisible()
  await box.fill('头孢可以吃，但是')
  const inquiry = inquiryOfChat(sandbox.world, clinic.teamId, clinic.patientId)
  if (inquiry) endInquiry(sandbox.world, inquiry)
  await expect(screen.getByText('问诊已结束，不能再发送消息')).toBeVisible()
  await page.reload()
  await expect(unsent).toContainText('头孢可以吃，但是')
  await button(unsent, '复制').click()
  await app.expectToast('复制成功')

  sandbox.control('placeInquiry', { patientId: clinic.patientId })
  await expect(box).toHaveValue('')
  await box.fill('头孢要停')
  await page.reload()
  await expect(box).toHaveValue('头孢要停')
})

test('a transferred patient is reached in the new team, one without a team for 90 minutes', async ({
  app,
  screen,
  sandbox,
}) => {
  const { main: teamId, paid: newTeam } = TEAM
  const patientId = PATIENT.transferred
  const unsent: Unsent = {
    userId: 'doctor',
    room: { id: roomId(teamId, patientId), teamId, patientId },
    roomName: '叶紫苏',
    outgoing: { msgType: 'Text', content: '明早抽血', messageCode: 'a' },
    sentAt: Date.now(),
    state: 'waits',
    reason: '患者已转到乳腺肿瘤随访组团队',
  }
  const storage = { [`im-${patientId}-${teamId}` as const]: '记得空腹', outbox: [unsent] }
  const log = await openChat(app, sandbox, { patient: patientId, storage })
  await screen.getByRole('dialog').filter({ hasText: '已被转移到 乳腺肿瘤随访组' }).getByText('确认').click()
  await expect(screen.getByText('[肿瘤全程管理组]的聊天记录')).toBeVisible()
  await expect(app.page).toHaveURL(new RegExp(`team_id=${TEAM.paid}`))
  await expect(screen.getByLabel('消息内容')).toHaveValue('记得空腹')
  await expect(log.getByText('患者已转到本团队，请确认后重发')).toBeVisible()
  await button(log, '重发').click()
  const arrived = () => messagesOf(sandbox.world, roomId(newTeam, patientId)).at(-1)?.content
  await expect.poll(arrived).toBe('明早抽血')

  // A text that was typed below a colleague's note may be meant for the colleague.
  await screen.getByLabel('消息内容').fill('')
  postMessage(sandbox.world, unsent.room, {
    from: 'nurse',
    msgType: 'Transfer',
    content: '家属不让说，怎么回？',
    receiveUserList: [{ userId: 'doctor', name: '林知远' }],
  })
  await openChat(app, sandbox, {
    patient: patientId,
    storage: { [`im-${patientId}-${teamId}` as const]: '就说是炎症' },
  })
  await screen.getByRole('dialog').filter({ hasText: '已被转移到 乳腺肿瘤随访组' }).getByText('确认').click()
  await expect(app.page).toHaveURL(new RegExp(`team_id=${TEAM.paid}`))
  await expect(screen.getByLabel('消息内容')).toHaveValue('')

  await openChat(app, sandbox, { patient: PATIENT.unbound })
  await screen.getByRole('dialog').filter({ hasText: '有效时间仅1小时30分钟' }).getByText('确认').click()
  await expect(screen.getByText('倒计时：')).toContainText('01:29')
  await screen.getByLabel('消息内容').fill('您现在在哪里复查？')
  await button(screen, '发送').click()
  await button(screen, '快捷回复').click()
  await screen.getByText('收到，报告我看过了').click()
  await answer(app, '确定')
  await expect.poll(() => sandbox.received('/im-message/send')).toHaveLength(2)
  await expect(screen.getByRole('dialog')).toBeHidden()
})

test('a doctor who stays in the chat of a transferred patient reads why nothing can be sent', async ({
  app,
  screen,
  sandbox,
}) => {
  const moved = `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.transferred}`
  await openChat(app, sandbox)
  await app.visit(moved)
  const question = screen.getByRole('dialog')
  await expect(question).toContainText('已被转移到')
  await app.back()
  await expect(screen).toContainText('林半夏')

  await app.visit(moved)
  await expect(question).toContainText('已被转移到')
  await interrupt(sandbox, '/im/chat-room/get-by-team', () =>
    question.filter({ hasText: '已被转移到' }).getByText('确认').click(),
  )
  await question.filter({ hasText: '已被转移到' }).getByText('取消').click()
  await question.filter({ hasText: '临时会话' }).getByText('取消').click()
  await expect(screen.getByText('未开启临时会话，不能发送消息')).toBeVisible()
})

test("the bar about today's records stays closed until there is another", async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  function addToday(id: string, medicalSource: 'UserAdd' | 'PhysicianAdd' = 'UserAdd') {
    const about = { patientId: PATIENT.lung, createTime: timeText() }
    uploadsIn(world).push({ ...about, id, medicalSource })
    recordsIn(world).push({ ...about, id, patientMedicalType: 'Inspect', medicalRawId: id })
  }
  addToday('first')
  await openChat(app, sandbox)
  await screen.getByRole('button', { name: '关闭提示' }).click()
  addToday("a doctor's", 'PhysicianAdd')
  await openChat(app, sandbox)
  await expect(screen.getByText('今日有新病历信息')).toBeHidden()
  addToday('second')
  await openChat(app, sandbox)
  await expect(screen.getByText('今日有新病历信息')).toBeVisible()
})

test('each visit to a chat is reported to the analytics once, with its pauses', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  await page.clock.fastForward('03:05')
  await log.getByText('一天三次').click()
  await app.visit('/pages/physician/hospital')
  await expect(screen.getByRole('log')).toBeHidden()
  await expect
    .poll(() => app.tracked('im_chat_room_end_visit'))
    .toMatchObject([
      {
        im_chat_room_id: roomId(TEAM.main, PATIENT.lung),
        time_leave: expect.any(Number),
        time_repeat: [{ duration: expect.any(Number) }],
      },
    ])
  expect(await app.stored('imRoomRecord')).toBeUndefined()
})

test('a message stays unread whose chat was left before it came', async ({ app, page, sandbox }) => {
  const chat = { team: TEAM.main, patient: PATIENT.lung }
  const link = `/pages/inquiry/index?team_id=${chat.team}&patient_id=${chat.patient}`
  const fetches = '**/im-message/list'
  const unread = () => roomOf(sandbox.world, chat.team, chat.patient).unread.doctor ?? 0
  const asked = () => sandbox.received('/im-message/list').length
  async function leaveTooSoon(open: () => Promise<unknown>, left: number) {
    sandbox.control('patientWrites', { ...chat, text: '突然胸痛' })
    await expect.poll(unread).toBeGreaterThan(0)
    let arrive = () => {}
    const arrival = new Promise<void>((resolve) => (arrive = resolve))
    await page.route(fetches, async (call) => {
      const response = await call.fetch()
      await arrival
      await call.fulfill({ response })
    })
    const before = asked()
    await open()
    await expect.poll(asked).toBeGreaterThan(before)
    // The server marks all messages as read that it has sent, or that arrive while it takes the chat for open.
    sandbox.control('setUnread', {})
    await app.back()
    await app.expectRoute('pages/contact')
    arrive()
    await expect.poll(unread).toBe(left)
    // `wait` lets calls that are still running finish with their route.
    await page.unrouteAll({ behavior: 'wait' })
  }
  await app.open('/pages/contact', { storage: { 'search_im_step1-guide': 'true' } })
  // Two messages were unread before.
  await leaveTooSoon(() => app.visit(link), 3)

  await app.visit(link)
  await expect(app.screen.getByText('突然胸痛')).toBeVisible()
  await page.evaluate(() => new Promise((seen) => requestAnimationFrame(() => requestAnimationFrame(seen))))
  await app.visit('/pages/user/setting/index')
  expect(unread()).toBe(0)
  sandbox.control('silenceSocket', {})
  await leaveTooSoon(app.back, 1)
})

test('what comes behind a photo or below the screen stays unread until the doctor is back at the end', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const room = roomOf(sandbox.world, TEAM.main, PATIENT.lung)
  const unread = () => room.unread.doctor ?? 0
  const writes = (text: string) =>
    sandbox.control('patientWrites', { team: TEAM.main, patient: PATIENT.lung, text })
  const isWatched = () => isWatching(sandbox.world, userOf(sandbox.world, 'doctor').id, room.id)
  await expect.poll(isWatched).toBe(true)
  const marked = () => sandbox.received('/im-message/mark-read').length
  async function isReadBy(step: () => Promise<unknown>, text: string) {
    const before = marked()
    await step()
    await expect(log.getByText(text).last()).toBeInViewport()
    await expect.poll(marked).toBeGreaterThan(before)
    await expect.poll(unread).toBe(0)
  }

  // A click that has to be repeated would first scroll the list away from its end.
  await log.getByRole('img', { name: '图片', exact: true }).first().dispatchEvent('click')
  await expect(screen.getByRole('dialog', { name: '图片预览' })).toBeVisible()
  await expect.poll(isWatched).toBe(false)
  writes('医生！我妈叫不醒了')
  await expect.poll(unread).toBe(1)
  // Leaving the chat right after the photo doesn't mark the message as read.
  await page.evaluate(() => {
    history.back()
    setTimeout(() => (location.hash = '/pages/contact'), 300)
  })
  await app.expectRoute('pages/contact')
  expect(unread()).toBe(1)
  await isReadBy(app.back, '我妈叫不醒了')

  const more = screen.getByRole('button', { name: '您有新消息' })
  for (const isSilent of [false, true]) {
    await scrollByHand(log, -400)
    await expect.poll(isWatched).toBe(false)
    if (isSilent) sandbox.control('silenceSocket', {})
    writes('她刚才吐了')
    await expect(more).toBeVisible({ timeout: 20_000 })
    // Loading older messages doesn't mark the message as read either.
    await scrollByHand(log, -3000)
    await expect.poll(unread).toBe(1)
    await isReadBy(() => more.click(), '她刚才吐了')
  }
})
