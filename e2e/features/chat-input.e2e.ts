import type { Locator } from '@playwright/test'
import { withdraw } from '../../sandbox/chat/messages'
import { postMessage } from '../../sandbox/chat/post'
import { messageOf, messagesOf } from '../../sandbox/seed/messages'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { memberId, memberOf, membersIn, TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn } from '../../sandbox/socket'
import { removeRows } from '../../sandbox/world'
import { driveApp } from '../support/app'
import { answer, button } from '../support/buttons'
import { pickFromMessageMenu, pickFromPlusMenu, menuOf, openChat, speak } from '../support/chat'
import { chooseFiles, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { PHONE } from '../support/phone'
import { secondPhone } from '../support/phones'

const SEND = '/im-message/send'
const boxOf = (screen: Locator) => screen.getByLabel('消息内容')
const stored = (sandbox: Sandbox) => messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung))

test('two doctors and a patient see each other live @main-road', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  test.slow()
  const phone = await browser.newContext(PHONE)
  const colleague = await driveApp(await phone.newPage(), sandbox)
  const theirs = await openChat(colleague, sandbox, { as: 'member' })
  const mine = await openChat(app, sandbox)
  const newest = theirs.getByRole('article').last()

  await boxOf(screen).pressSequentially('请@')
  const first = screen.getByRole('dialog').locator('.member').first()
  const name = (await first.innerText()).trim()
  await first.click()
  await page.keyboard.type('看一下')
  await button(screen, '发送').click()
  await expect(newest).toContainText(`请@${name} 看一下`)
  await expect(boxOf(screen)).toHaveValue('')
  expect(sandbox.received(SEND)).toMatchObject([{ msgType: 'Transfer', receiveUserId: [expect.any(String)] }])

  sandbox.control('patientWrites', { text: '可以吃海鲜吗' })
  await pickFromMessageMenu(app, mine.getByText('可以吃海鲜吗'), '引用')
  await expect(screen.getByRole('group', { name: '引用的消息' })).toHaveText('林半夏：可以吃海鲜吗')
  await page.keyboard.type('少量可以')
  await page.keyboard.press('Enter')
  await button(page.getByRole('dialog', { name: '上面有给同事的消息' }), '发给患者').click()
  await expect(newest).toContainText(/少量可以\s*林半夏：可以吃海鲜吗/)
  await expect(screen.getByRole('group', { name: '引用的消息' })).toBeHidden()

  await chooseFiles(page, () => pickFromPlusMenu(app, '图片'))
  await expect(newest.getByRole('img', { name: '图片', exact: true })).toBeVisible()

  await button(screen, '切换到语音').click()
  await speak(app)
  await newest.getByRole('button', { name: /播放语音/ }).click()
  await expect(newest.getByRole('button', { name: /停止语音/ })).toBeVisible()
  await expect(newest.getByRole('button', { name: /播放语音/ })).toBeVisible()
  await expect(colleague.page.getByText('音频播放错误')).toHaveCount(0, { timeout: 500 })

  const voice = mine.getByRole('article').last()
  sandbox.control('patientReads', {})
  await expect(voice).toContainText('已读')
  await pickFromMessageMenu(app, voice.getByRole('button', { name: /播放语音/ }), '撤回')
  await expect(newest).toContainText('撤回了一条消息')
  expect(colleague.uncaught).toEqual([])
  await phone.close()
})

test('lifting the finger after a long press does not tap the menu that has opened under it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  await boxOf(screen).fill('每天测体温并记录\n'.repeat(30))
  await button(screen, '发送').click()
  const items = await menuOf(app, log.getByRole('article').last().getByText('每天测体温'))
  const withdrawal = items.filter({ hasText: '撤回' })
  const { x, y, width, height } = (await withdrawal.boundingBox())!
  await app.back()
  await expect(withdrawal).toBeHidden()

  const finger = await page.context().newCDPSession(page)
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }]
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await expect(withdrawal).toBeVisible()
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(log).not.toContainText('您撤回了一条消息')
  await withdrawal.click()
  await expect(log).toContainText('您撤回了一条消息')
})

test('a note to a colleague goes to the patient only after a question, however its "@" was written', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  const box = boxOf(screen)
  const note = '骨扫描有新病灶，先不要告诉她本人'
  async function expectAsked(reason: string) {
    await button(screen, '发送').click()
    await expect(page.getByRole('dialog')).toContainText(`${reason}，这条消息会发给患者林半夏`)
    await answer(app, '返回修改')
    expect(sandbox.received(SEND)).toEqual([])
  }

  for (const name of ['@ 苏婉清', '@苏医生', '＠苏婉', '﹫苏婉', '请问@']) {
    await box.fill(`${name} ${note}`)
    await expectAsked('“@”后面不是团队成员')
    await expect(box).toHaveValue(`${name} ${note}`)
  }

  await box.fill('')
  await box.pressSequentially('请@')
  await screen.getByRole('dialog').getByText('苏婉清').click()
  await expect(box).toBeFocused()
  await page.keyboard.type('看')
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Backspace')
  await expect(box).toHaveValue('请看')
  await page.keyboard.type(note)
  await expect(box).toHaveValue(`请${note}看`)
  await expectAsked('“@苏婉清”已删除')
  // The question also comes when the draft is sent after the chat has been opened again.
  await openChat(app, sandbox)
  await expectAsked('“@苏婉清”已删除')

  // The question also comes if the box held only the colleague's name before it was deleted.
  await box.fill('')
  await box.pressSequentially('@')
  await screen.getByRole('dialog').getByText('苏婉清').click()
  await expect(box).toBeFocused()
  await page.keyboard.press('Backspace')
  await expect(box).toHaveValue('')
  await page.keyboard.type(note)
  await expectAsked('“@苏婉清”已删除')
  await button(screen, '发送').click()
  await answer(app, '发给患者')
  await expect.poll(() => sandbox.received(SEND)).toMatchObject([{ msgType: 'Text' }])

  await box.fill(`＠苏婉清${note}`)
  await button(screen, '发送').click()
  await expect.poll(() => sandbox.received(SEND)).toHaveLength(2)
  expect(sandbox.received(SEND)[1]).toMatchObject({
    msgType: 'Transfer',
    receiveUserId: [expect.any(String)],
  })
  await expect(screen.getByRole('article').last()).toContainText(`@苏婉清 ${note}`)
})

test('an answer to a note asks who is to read it, and the patient never gets the note', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const sheet = page.getByRole('dialog', { name: '引用的是给同事的消息' })
  const question = '皮疹已到2级，要不要停药？'
  const to = { teamId: TEAM.main, patientId: PATIENT.lung }
  postMessage(sandbox.world, to, {
    from: 'member',
    msgType: 'Transfer',
    content: `@林知远 ${question}`,
    receiveUserList: [{ userId: 'doctor', name: '林知远' }],
  })
  const quoteNote = () => pickFromMessageMenu(app, log.getByText(question).first(), '引用')

  await quoteNote()
  await boxOf(screen).fill('先不加，别让她知道')
  await button(screen, '发送').click()
  await button(sheet, '取消').click()
  await expect(boxOf(screen)).toHaveValue('先不加，别让她知道')
  await button(screen, '发送').click()
  await button(sheet, '发给苏婉清').click()
  await expect
    .poll(() => stored(sandbox).at(-1))
    .toMatchObject({
      msgType: 'Transfer',
      content: '@苏婉清 先不加，别让她知道',
      receiveUserList: [{ userId: 'member' }],
      referenceMessageType: 'Transfer',
    })

  await quoteNote()
  await boxOf(screen).fill('明天来一趟')
  await button(screen, '发送').click()
  await button(sheet, '发给患者').click()
  await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Text', content: '明天来一趟' })
  expect(stored(sandbox).at(-1)?.referenceMessageId).toBeUndefined()

  await quoteNote()
  await button(screen, '快捷回复').click()
  await screen.getByText('收到，报告我看过了').click()
  await button(screen.getByRole('dialog'), '确定').click()
  await button(sheet, '取消').click()
  await button(screen, '切换到语音').click()
  await speak(app)
  await button(sheet, '取消').click()
  await expect(log.getByText('语音只能发给患者')).toBeVisible()
  expect(stored(sandbox).at(-1)).toMatchObject({ content: '明天来一趟' })
  await speak(app)
  await button(sheet, '发给患者').click()
  await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Voice' })
  await speak(app)
  await expect.poll(() => stored(sandbox).at(-2)).toMatchObject({ msgType: 'Voice' })

  // A recording doesn't go to the patient either while a colleague's name is in the box.
  const count = stored(sandbox).length
  await button(screen, '切换到键盘').click()
  await boxOf(screen).fill('@苏婉清')
  await button(screen, '切换到语音').click()
  await speak(app)
  await button(page.getByRole('dialog', { name: '您正在给同事写消息' }), '取消').click()
  await expect(log.getByText('语音只能发给患者')).toHaveCount(2)
  expect(stored(sandbox)).toHaveLength(count)
})

test('a text written below notes to colleagues asks first who is to read it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const sheet = page.getByRole('dialog', { name: '上面有给同事的消息' })
  const to = { teamId: TEAM.main, patientId: PATIENT.stomach }
  const sendNote = (content: string) =>
    postMessage(sandbox.world, to, {
      from: 'nurse',
      msgType: 'Transfer',
      content,
      receiveUserList: [{ userId: 'doctor', name: '林知远' }],
    })
  const last = () => messagesOf(sandbox.world, roomId(to.teamId, to.patientId)).at(-1)
  sendNote('家属先不让他知道，要不要停药？')
  postMessage(sandbox.world, to, { from: 'patient', msgType: 'Text', content: '报告出来了吗？' })

  await app.open('/pages/message/sys?messageType=Transfer', { storage: { 'search_im_step1-guide': 'true' } })
  await screen.getByText(/家属先不让他知道/).click()
  await boxOf(screen).fill('先停药，瞒着他')
  await button(screen, '发送').click()
  await button(sheet, '发给何小满').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满 先停药，瞒着他' })

  // A second part of the note asks again who is to read it.
  const write = async (text: string) => {
    await boxOf(screen).fill(text)
    await button(screen, '发送').click()
  }
  await write('他问起来就说在等化验')
  await button(sheet, '发给何小满').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满 他问起来就说在等化验' })
  await write('报告还要等两天')
  await button(sheet, '发给患者').click()
  await expect.poll(last).toMatchObject({ msgType: 'Text', content: '报告还要等两天' })
  await write('别着急')
  await expect.poll(last).toMatchObject({ msgType: 'Text', content: '别着急' })

  // Neither a card nor a failed message counts as a message to the patient.
  sandbox.control('failNext', { path: SEND })
  await write('周三来复查')
  await app.expectToast('服务繁忙')
  sendNote('骨转移先告诉他吗？')
  postMessage(sandbox.world, to, {
    from: 'member',
    msgType: 'Transfer',
    content: '伊立替康减量吗？',
    receiveUserList: [{ userId: 'doctor', name: '林知远' }],
  })
  await expect(screen.getByText('伊立替康减量吗？')).toBeVisible()
  await pickFromPlusMenu(app, '完善患者信息')
  await expect.poll(last).toMatchObject({ msgType: 'PatientInfoEdit' })
  await write('减两成')
  await button(sheet, '发给苏婉清').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@苏婉清 减两成' })
  await write('先瞒着')
  await button(sheet, '发给何小满').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满 先瞒着' })
  await write('多喝水')
  await button(sheet, '发给患者').click()
  await expect.poll(last).toMatchObject({ msgType: 'Text', content: '多喝水' })

  // Notes between two colleagues also make the chat ask.
  for (const [from, userId, content] of [
    ['member', 'nurse', '家属还不知道复发了'],
    ['nurse', 'member', '谁来说？'],
  ] as const)
    postMessage(sandbox.world, to, { from, msgType: 'Transfer', content, receiveUserList: [{ userId }] })
  await expect(screen.getByText('谁来说？')).toBeVisible()
  await write('我周一跟家属谈')
  await expect(sheet.getByRole('button')).toHaveText(['发给何小满、苏婉清', '发给患者', '取消'])
  await button(sheet, '发给何小满、苏婉清').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满@苏婉清 我周一跟家属谈' })

  // A recording can only be sent to the patient.
  sendNote('他儿子来过电话')
  await expect(screen.getByText('他儿子来过电话')).toBeVisible()
  await button(screen, '切换到语音').click()
  await speak(app)
  await button(sheet, '取消').click()
  await expect(screen.getByText('语音只能发给患者')).toBeVisible()
  expect(last()).toMatchObject({ msgType: 'Transfer' })

  // The note still counts after a restart, even if the chat doesn't load it at first because of newer messages.
  await app.restart()
  for (let line = 1; line <= 12; line++)
    postMessage(sandbox.world, to, { from: 'patient', msgType: 'Text', content: `还是疼${line}` })
  await app.visit(`/pages/inquiry/index?team_id=${to.teamId}&patient_id=${to.patientId}`)
  await expect(screen.getByText('还是疼12')).toBeVisible()
  await write('别告诉他儿子')
  await button(sheet, '发给何小满').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满 别告诉他儿子' })
})

const noteComes = ({ world }: Sandbox) =>
  postMessage(
    world,
    { teamId: TEAM.main, patientId: PATIENT.lung },
    {
      from: 'member',
      msgType: 'Transfer',
      content: '@林知远 家属不让告诉她是转移',
      receiveUserList: [{ userId: 'doctor', name: '林知远' }],
    },
  )

test('the next text asks who is to read it if a note came during a quick reply', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  const sheet = page.getByRole('dialog', { name: '上面有给同事的消息' })
  await button(screen, '快捷回复').click()
  noteComes(sandbox)
  await button(screen, /^收到，报告我看过了/).click()
  await answer(app, '确定')
  await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Remind' })
  await boxOf(screen).fill('转移的事先不说')
  await button(screen, '发送').click()
  await button(sheet, '发给苏婉清').click()
  await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Transfer' })
})

for (const act of ['wrote to', 'answered'])
  test(`the next text asks who is to read it if a note came while the doctor ${act} the patient`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const log = await openChat(app, sandbox)
    const sheet = page.getByRole('dialog', { name: '上面有给同事的消息' })
    const write = async (text: string) => {
      await boxOf(screen).fill(text)
      await button(screen, '发送').click()
    }
    sandbox.control('patientWrites', { text: '哪天抽血？' })
    if (act === 'answered') await pickFromMessageMenu(app, log.getByText('哪天抽血？'), '引用')
    await boxOf(screen).fill('周四空腹来抽血')
    noteComes(sandbox)
    await expect(screen.getByText('家属不让告诉她是转移')).toBeVisible()
    await button(screen, '发送').click()
    await button(sheet, '发给患者').click()
    await expect
      .poll(() => stored(sandbox).at(-1))
      .toMatchObject({ msgType: 'Text', content: '周四空腹来抽血' })

    await app.restart()
    await openChat(app, sandbox)
    await write('转移的事先不说')
    await button(sheet, '发给苏婉清').click()
    await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Transfer' })
    await write('早点休息')
    await button(sheet, '发给患者').click()
    await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Text', content: '早点休息' })
    await write('别着急')
    await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Text', content: '别着急' })
  })

test('after a restart, a draft below a note asks who is to read it, but the next text does not', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  noteComes(sandbox)
  await openChat(app, sandbox)
  await boxOf(screen).fill('周四来抽血')
  await app.restart()
  await openChat(app, sandbox)
  await button(screen, '发送').click()
  await button(page.getByRole('dialog', { name: '上面有给同事的消息' }), '发给患者').click()
  await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ content: '周四来抽血' })
  await boxOf(screen).fill('空腹来')
  await button(screen, '发送').click()
  await expect.poll(() => stored(sandbox).at(-1)).toMatchObject({ msgType: 'Text', content: '空腹来' })
})

test('a text below notes asks who is to read it, also with a quote or while the chat loads', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const sheet = page.getByRole('dialog', { name: '上面有给同事的消息' })
  const to = { teamId: TEAM.main, patientId: PATIENT.newcomer }
  const chat = `/pages/inquiry/index?team_id=${to.teamId}&patient_id=${to.patientId}`
  const last = () => messagesOf(sandbox.world, roomId(to.teamId, to.patientId)).at(-1)
  const sendNote = (content: string) =>
    postMessage(sandbox.world, to, {
      from: 'nurse',
      msgType: 'Transfer',
      content,
      receiveUserList: [{ userId: 'doctor', name: '林知远' }],
    })
  const write = async (text: string) => {
    await boxOf(screen).fill(text)
    await button(screen, '发送').click()
  }
  postMessage(sandbox.world, to, { from: 'patient', msgType: 'Text', content: '是不是转移了？' })
  sendNote('她问是不是转移，怎么回？')
  const log = await openChat(app, sandbox, { patient: to.patientId })

  await pickFromMessageMenu(app, log.getByText('是不是转移了？'), '引用')
  await write('就说是炎症')
  await button(sheet, '发给何小满').click()
  await expect
    .poll(last)
    .toMatchObject({ msgType: 'Transfer', content: '@何小满 就说是炎症', referenceMessageType: 'Text' })

  // A mass message or a quick reply doesn't count as an answer to the patient.
  postMessage(sandbox.world, to, { from: 'doctor', msgType: 'Text', content: '周三停诊' })
  await expect(log.getByText('周三停诊')).toBeVisible()
  await pickFromMessageMenu(app, log.getByText('是不是转移了？').first(), '引用')
  await button(screen, '快捷回复').click()
  await screen.getByText('收到，报告我看过了').click()
  await button(screen.getByRole('dialog'), '确定').click()
  await expect.poll(last).toMatchObject({ msgType: 'Remind' })
  await write('周四来复查')
  await button(sheet, '发给患者').click()
  await expect.poll(last).toMatchObject({ msgType: 'Text', content: '周四来复查' })
  await expect(log.getByText(/发送中|送达/)).toHaveCount(0)

  // The doctor may have read the note in the list of chats, so the question also comes while the chat is loading.
  await app.restart()
  // First the app looks for what has come into the chat since its last run.
  await expect.poll(() => app.stored('unseen')).toBeUndefined()
  sendNote('骨转移先告诉她吗？')
  await interrupt(sandbox, '/im-message/list', () => app.visit(chat))
  await write('先瞒着')
  await expect(page.getByRole('dialog')).toContainText('最新消息还没有显示，这条消息会发给患者夏青黛')
  await answer(app, '返回修改')
  sandbox.control('release')
  await expect(log.getByText('骨转移先告诉她吗？')).toBeVisible()
  await button(screen, '发送').click()
  await button(sheet, '发给何小满').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满 先瞒着' })
  await write('多喝水')
  await button(sheet, '发给患者').click()
  await expect.poll(last).toMatchObject({ msgType: 'Text', content: '多喝水' })

  // The chat opens at an older note. Typing scrolls down to what the patient has written since.
  const { id } = sendNote('他儿子来过电话')
  for (let line = 1; line <= 12; line++)
    postMessage(sandbox.world, to, { from: 'patient', msgType: 'Text', content: `还是疼${line}` })
  await app.restart()
  await app.visit(`${chat}&lastId=${id}`)
  await expect(log.getByText('他儿子来过电话')).toBeVisible()
  await boxOf(screen).click()
  await expect(log.getByText('还是疼12')).toBeVisible()
  await write('别告诉他儿子')
  await button(sheet, '发给何小满').click()
  await expect.poll(last).toMatchObject({ msgType: 'Transfer', content: '@何小满 别告诉他儿子' })
})

test('an unsent answer to a note still asks who is to read it after a reload', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const to = { teamId: TEAM.main, patientId: PATIENT.lung }
  const chat = `/pages/inquiry/index?team_id=${to.teamId}&patient_id=${to.patientId}`
  const quote = screen.getByRole('group', { name: '引用的消息' })
  const sheet = page.getByRole('dialog', { name: '引用的是给同事的消息' })
  const answerText = '知道了，先瞒着他'
  const log = await openChat(app, sandbox)
  const note = postMessage(sandbox.world, to, {
    from: 'member',
    msgType: 'Transfer',
    content: '@林知远 家属不想让他知道',
    receiveUserList: [{ userId: 'doctor', name: '林知远' }],
  })
  await pickFromMessageMenu(app, log.getByText('家属不想让他知道').first(), '引用')
  await boxOf(screen).fill(answerText)
  await page.reload()
  await expect(quote).toContainText('家属不想让他知道')
  await button(screen, '快捷回复').click()
  await screen.getByText('收到，报告我看过了').click()
  await button(screen.getByRole('dialog'), '确定').click()
  await button(sheet, '发给患者').click()
  await expect.poll(() => sandbox.received(SEND)).toHaveLength(1)

  await app.visit(chat)
  await expect(boxOf(screen)).toHaveValue(answerText)
  await button(screen, '发送').click()
  await button(sheet, '取消').click()
  withdraw(sandbox.world, note, 'member')
  await expect(quote).toHaveText('引用的消息已经被撤回')
  await button(screen, '发送').click()
  await button(sheet, '发给苏婉清').click()
  await expect
    .poll(() => stored(sandbox).at(-1))
    .toMatchObject({ msgType: 'Transfer', content: `@苏婉清 ${answerText}` })
  await expect(quote).toBeHidden()

  await app.back()
  await expect(boxOf(screen)).toHaveValue('')
  await expect(quote).toBeHidden()
})

test('an answer asks before it goes out if the quoted message has been withdrawn', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox, { patient: PATIENT.stomach })
  const patient = PATIENT.stomach
  sandbox.control('patientWrites', { patient, text: '我能停药两周吗？' })
  sandbox.control('patientWrites', { patient, text: '周日能洗澡吗？' })
  await pickFromMessageMenu(app, log.getByText('周日能洗澡吗'), '引用')
  await boxOf(screen).fill('可以')
  sandbox.control('patientWithdraws', { patient })
  await expect(screen.getByRole('group', { name: '引用的消息' })).toHaveText('引用的消息已经被撤回')
  await button(screen, '发送').click()
  await expect(page.getByRole('dialog')).toContainText('引用的消息已经被撤回，这条消息会发给患者石决明')
  await answer(app, '返回修改')
  await boxOf(screen).fill('洗澡可以，药不能停')
  await button(screen, '发送').click()
  await answer(app, '发给患者')
  await expect
    .poll(() => sandbox.received(SEND))
    .toMatchObject([{ content: '洗澡可以，药不能停', replyId: null }])
})

test('a quick reply or a recording leaves a half-written answer and its quote in the text box', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  sandbox.control('patientWrites', { text: '白细胞低，这周的药要停吗？' })
  const quote = () => pickFromMessageMenu(app, log.getByText('这周的药要停吗').first(), '引用')
  async function replyQuickly() {
    await button(screen, '快捷回复').click()
    await button(screen, /^收到，报告我看过了/).click()
    await answer(app, '确定')
  }
  await quote()
  await button(screen, '切换到语音').click()
  await replyQuickly()
  await button(screen, '切换到键盘').click()
  await boxOf(screen).fill('先停')
  await replyQuickly()
  await button(screen, '切换到语音').click()
  await speak(app)
  await button(screen, '发送').click()
  await expect(boxOf(screen)).toHaveValue('先停')
  await button(screen, '发送').click()
  await expect
    .poll(() => sandbox.received('/im-message/reference/'))
    .toMatchObject([{ msgType: 'Text', content: '先停' }])
  const unquoted = { msgType: 'Remind', replyId: null }
  expect(sandbox.received(SEND)).toMatchObject([unquoted, unquoted, { msgType: 'Voice' }])

  await quote()
  await button(screen, '切换到语音').click()
  await speak(app)
  await button(screen, '切换到键盘').click()
  await expect(screen.getByRole('group', { name: '引用的消息' })).toBeHidden()
})

test('a quote or an unsent text brings back the text box in place of the voice button', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  sandbox.control('patientWrites', { text: '这周的药要停吗？' })
  for (const mode of ['text', 'voice']) {
    if (mode === 'voice') await button(screen, '切换到语音').click()
    await pickFromMessageMenu(app, log.getByText('这周的药要停吗').first(), '引用')
    await expect(screen.getByRole('group', { name: '引用的消息' })).toBeVisible()
  }
  await button(screen, '取消引用').click()

  sandbox.control('failNext', { path: SEND })
  await boxOf(screen).fill('先停')
  await button(screen, '发送').click()
  await button(screen, '切换到语音').click()
  await button(log, '修改').click()
  await expect(boxOf(screen)).toHaveValue('先停')
})

test('a link pasted over a word is separated from the words behind it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  await boxOf(screen).fill('  请看这里然后回复')
  for (let steps = 0; steps < 4; steps++) await page.keyboard.press('ArrowLeft')
  for (let steps = 0; steps < 2; steps++) await page.keyboard.press('Shift+ArrowLeft')
  await page.keyboard.insertText('https://a.example/b')
  await page.keyboard.type('，')
  await expect(boxOf(screen)).toHaveValue('请看https://a.example/b ，然后回复')
})

test('of thirteen pictures ten are sent, and the doctor is told', async ({ app, page, sandbox }) => {
  await openChat(app, sandbox)
  await chooseFiles(page, () => pickFromPlusMenu(app, '图片'), Array(13).fill(await photo(page)))
  await app.expectToast('最多选择10张，其余3张未上传')
  await expect.poll(() => sandbox.received(SEND)).toHaveLength(10)
})

test('the text box is locked only once the server says that the doctor may not write', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const locked = button(screen, '仅支持给其他医生发送消息或使用快捷回复')
  await openChat(app, sandbox, { patient: PATIENT.joined, team: TEAM.joined })
  await expect(locked).toBeVisible()
  await page.route('**/team/user/current-get', (route) => route.abort())
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.paid}&patient_id=${PATIENT.breast}`)
  await expect(screen).toContainText('白玉竹')
  await expect(boxOf(screen)).toBeVisible()
  await expect(locked).toBeHidden()
})

test('what was typed stays readable when the right to write is taken away', async ({
  app,
  screen,
  sandbox,
}) => {
  const permissions = memberOf(sandbox.world, TEAM.main, 'member')?.permissions
  permissions?.push('CustomReply')
  await openChat(app, sandbox, { as: 'member' })
  await boxOf(screen).fill('明天空腹来抽血')
  permissions?.splice(0)
  await app.visit('/pages/contact')
  await app.back()
  await expect(button(screen, '仅支持给其他医生发送消息或使用快捷回复')).toBeVisible()
  await expect(screen.getByRole('complementary')).toContainText('明天空腹来抽血')
})

test("the plus-menu's tasks reach the patient, and a doctors' room offers only pictures", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const newest = log.getByRole('article').last()
  await pickFromPlusMenu(app, '推荐随访包')
  await button(page.getByRole('dialog').filter({ hasText: '【林知远医生】' }), '确定').click()
  await expect(newest).toContainText('林知远医生的随访服务包')
  await pickFromPlusMenu(app, '发问卷')
  await screen.getByRole('checkbox').first().click()
  await screen.locator('.action-bar').getByRole('button').last().click()
  await app.expectToast('发送成功')
  await app.back()
  await expect(newest).toContainText('请填写《')
  for (const [label, text] of Object.entries({
    完善患者信息: '请完善患者信息',
    邀请绑定: '邀请您加入',
    回院复查: '请于近期回院',
  })) {
    await pickFromPlusMenu(app, label)
    await expect(newest).toContainText(text)
  }
  await pickFromPlusMenu(app, 'AE上报')
  await app.expectToast('上报成功')
  await pickFromPlusMenu(app, '举报')
  await app.expectRoute('pages/user/feedback')

  await openChat(app, sandbox, { team: TEAM.caseStudy, patient: '' })
  await expect(button(screen, '团队管理')).toBeVisible()
  await button(screen, '更多功能').click()
  await expect(screen.getByRole('group', { name: '更多功能' }).getByRole('button')).toHaveText(['图片'])
  await boxOf(screen).fill('周四讨论')
  await page.keyboard.press('Enter')
  await expect(newest).toContainText('周四讨论')
  await button(screen, '团队管理').click()
  await expect(screen.getByLabel('团队名称')).toHaveValue('疑难病例讨论组')
  await app.expectRoute('pages/team/user-list')
})

test('scales and articles are sent only if the pick is confirmed, and only to the chat that asked', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  const tick = (index: number) => screen.getByRole('checkbox').nth(index).click()
  const confirm = () => screen.locator('.action-bar').getByRole('button').last().click()

  await pickFromPlusMenu(app, '发量表')
  await tick(0)
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await pickFromPlusMenu(app, '发量表')
  await expect(screen.getByRole('checkbox').first()).not.toBeChecked()

  // A notification opens another patient's chat on top of the first chat's picker.
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.bowel}`)
  await expect(screen).toContainText('杜远志')
  await pickFromPlusMenu(app, '发量表')
  await tick(0)
  await tick(1)
  await confirm()
  await app.expectToast('发送成功')
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await app.back()
  await app.expectRoute('pages/management-plan/scale-list')
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  expect(sandbox.received(SEND).map(({ patientId }) => patientId)).toEqual([PATIENT.bowel, PATIENT.bowel])

  await pickFromPlusMenu(app, '患教资料')
  for (const index of [0, 1]) {
    await tick(index)
    await confirm()
    await expect.poll(() => sandbox.received(SEND)).toHaveLength(3 + index)
  }
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await pickFromPlusMenu(app, '推荐MDT')
  await tick(0)
  await button(screen, '推荐给患者').click()
  await app.expectRoute('pages/inquiry/index')
  const lastKinds = () =>
    stored(sandbox)
      .slice(-3)
      .map(({ msgType }) => msgType)
  await expect.poll(lastKinds).toEqual(['PatientEducation', 'PatientEducation', 'RecommendMDTInquiry'])
})

test('a search hit opens a second chat, whose quick reply goes out once and shows in both', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox, { storage: { 'search_im_step2-guide': 'true' } })
  await button(screen, '搜索聊天记录').click()
  await screen.getByRole('searchbox').fill('视频看一下')
  await screen.getByRole('searchbox').press('Enter')
  await screen.getByText('视频看一下').click()
  await expect(log.getByText('原方案继续')).toBeInViewport()
  await button(screen, '快捷回复').click()
  await screen.getByText('收到，报告我看过了').click()
  await button(screen.getByRole('dialog'), '确定').click()
  await expect(log.getByText('收到，报告我看过了')).toBeInViewport()
  await app.back()
  await app.expectRoute('pages/search/search-im')
  await app.back()
  await expect(log.getByText('收到，报告我看过了')).toHaveCount(1)
  // The label shows from the tap on. The browser runs only six calls at a time, so the message is sent after the page's
  // own.
  await expect(log.getByText('发送中')).toBeHidden()
  expect(sandbox.received(SEND)).toHaveLength(1)
})

test('a doctor who may not write reminds colleagues, and a note that failed can go again', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox, { as: 'member' })
  await expect(button(screen, '仅支持给其他医生发送消息或使用快捷回复')).toBeVisible()
  await expect(button(screen, '录入任务')).toBeHidden()
  await expect.poll(() => sandbox.received('/team/user/list')).toHaveLength(1)
  removeRows(membersIn(sandbox.world), ({ id }) => id === memberId('colleague-5', TEAM.main))
  await button(screen, '提醒他人').click()
  const sheet = screen.getByRole('dialog')
  await button(sheet, '多选').click()
  await expect(sheet.getByRole('checkbox')).toHaveText(['何小满', '林知远'])
  await button(sheet, '下一步').click()
  await app.expectToast('请选择成员')
  for (const index of [1, 0]) await sheet.getByRole('checkbox').nth(index).click()
  await button(sheet, '下一步').click()
  await sheet.getByRole('textbox').fill('请看<血常规>')
  sandbox.control('failNext', { path: SEND })
  await button(sheet, '发送').click()
  await expect(sheet).toBeHidden()
  await app.expectToast('服务繁忙')
  await button(log, '重发').click()
  await expect(log.getByText(/发送中|送达/)).toBeHidden()
  await expect(log.getByRole('article').last()).toContainText('请看<血常规>')
  expect(stored(sandbox).at(-1)?.receiveUserList).toHaveLength(2)
})

test('a reminder goes to nobody who has left the team while it was being written', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  await openChat(app, sandbox, { as: 'member' })
  await button(screen, '提醒他人').click()
  const sheet = screen.getByRole('dialog')
  await button(sheet, '韩立秋').click()
  await sheet.getByRole('textbox').fill('请看血常规')
  removeRows(membersIn(sandbox.world), ({ id }) => id === memberId('colleague-5', TEAM.main))
  const loaded = page.waitForResponse('**/team/user/list')
  await page.clock.fastForward(30_000)
  await loaded
  await button(sheet, '发送').click()
  await app.expectToast('韩立秋不在团队')
  await button(sheet, '何小满').click()
  await expect(sheet.getByRole('textbox')).toHaveValue('请看血常规')
  await button(sheet, '发送').click()
  await expect.poll(() => stored(sandbox).at(-1)?.receiveUserList).toMatchObject([{ userId: 'nurse' }])
})

test('chat messages are entered into the records, and a picture is marked as “不处理”', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const textId = sandbox.control('patientWrites', { text: '白细胞3.1' })
  const pictureId = sandbox.control('patientSendsPicture', {})
  const otherId = sandbox.control('patientSendsPicture', {})
  const [text, picture, other] = [textId, pictureId, otherId].map((id) => log.locator(`#toBottom${id}`)) as [
    Locator,
    Locator,
    Locator,
  ]

  await pickFromMessageMenu(app, button(other, '图片'), '不处理')
  await screen.getByRole('radio', { name: '重复上传' }).click()
  await button(screen, '确认不处理').click()
  await expect(other).toContainText('不处理')
  expect(sandbox.received('/im-message/appendHandleType')).toMatchObject([
    { imMessageIds: [otherId], notProcessedReason: '重复上传' },
  ])

  await button(screen, '录入任务').click()
  await button(screen, '确定录入(0条)').click()
  await app.expectToast('请先选择一个录入任务')
  for (const row of [picture, text]) await row.getByRole('checkbox').click()
  await button(screen, '确定录入(2条)').click()
  await button(page.getByRole('dialog').filter({ hasText: '录入任务已提交' }), '确定').click()
  for (const row of [picture, text]) await expect(button(row, '查看数据')).toBeVisible()
  expect(sandbox.received('/patient/medical-raw/add')[0]?.model.attachment).toMatchObject([
    { type: 'Text', content: '白细胞3.1', picture: '', imMessageId: textId },
    { type: 'Picture', content: '', imMessageId: pictureId },
  ])

  await text.getByRole('checkbox').click()
  await button(screen, '确定录入(1条)').click()
  await expect(page.getByRole('dialog', { name: '提示' })).toContainText('有1条已被解析过')
  await button(page.getByRole('dialog', { name: '提示' }), '取消').click()
  await button(screen, '取消录入').click()
  await expect(await menuOf(app, text.getByText('白细胞3.1'))).toHaveText(['复制', '引用', '记录AE'])
  expect(sandbox.received('/patient/medical-raw/add')).toHaveLength(1)

  await button(picture, '查看数据').click()
  await screen
    .getByRole('dialog')
    .getByRole('button', { name: /聊天摘录/ })
    .click()
  await app.expectRoute('pages/patient/recorddetail/detail')
  await expect(screen).toContainText('白细胞3.1')
})

test('a message that a colleague has entered into the records is entered again only if confirmed', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const other = await secondPhone(browser, sandbox)
  const id = sandbox.control('patientWrites', { text: '白细胞3.1' })
  for (const phone of [app, other]) {
    const log = await openChat(phone, sandbox)
    await button(phone.screen, '录入任务').click()
    await log.locator(`#toBottom${id}`).getByRole('checkbox').click()
  }
  await button(other.screen, '确定录入(1条)').click()
  await expect(other.page.getByRole('dialog')).toContainText('录入任务已提交')
  await button(screen, '确定录入(1条)').click()
  await expect(page.getByRole('dialog', { name: '提示' })).toContainText('有1条已被解析过')
})

test('a message shows that it was entered into the records, though every reply was lost', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const row = log.locator(`#toBottom${sandbox.control('patientWrites', { text: '白细胞3.1' })}`)
  await button(screen, '录入任务').click()
  await row.getByRole('checkbox').click()
  await loseReply(page, '/patient/medical-raw/add')
  await page.route('**/patient/medical-raw/list', (route) => route.abort())
  await button(screen, '确定录入(1条)').click()
  await expect(button(row, '查看数据')).toBeVisible()
  await button(screen, '确定录入(1条)').click()
  await expect(page.getByRole('dialog', { name: '提示' })).toContainText('有1条已被解析过')
})

test('a suggestion is edited and sent, another dismissed', async ({ app, screen, sandbox }) => {
  const log = await openChat(app, sandbox)
  const card = log.locator(`#toBottom${sandbox.control('suggestAnswer', {})}`)
  await button(card, '重新编辑').click()
  const panel = screen.getByRole('dialog')
  await expect(panel).toContainText('拉肚子怎么办？')
  await panel.getByRole('textbox').fill('')
  await button(panel, '直接发送').click()
  await app.expectToast('请设置问题答案')
  await panel.getByRole('radio', { name: '语音' }).click()
  await interrupt(sandbox, '/orvenaReplyTemplate/getVoiceText', () => speak(app))
  await expect(panel.getByRole('button', { name: /播放语音/ })).toBeVisible()
  await expect(button(panel, '发送并修改模板')).toBeDisabled()
  sandbox.control('release')
  await app.back()
  await answer(app, '继续填写')
  await panel.getByRole('radio', { name: '图文' }).click()
  await panel.getByRole('textbox').fill('先喝点淡盐水')
  sandbox.control('failNext', { path: '/orvenaReplyTemplate/send', message: '请勿添加重复的模板' })
  await button(panel, '发送并修改模板').click()
  await button(app.page.getByRole('dialog', { name: '提示' }), '直接发送').click()
  await expect(log.getByRole('article').last()).toContainText(/先喝点淡盐水.*Orvena人机协同/)
  await expect(card).toBeHidden()
  await expect(panel).toBeHidden()
  expect(sandbox.received('/orvenaReplyTemplate/send').map((body) => body.saveToTemplate)).toEqual([
    true,
    false,
  ])

  const slow = log.locator(`#toBottom${sandbox.control('suggestAnswer', {})}`)
  await interrupt(sandbox, '/orvenaReplyTemplate/send', () => button(slow, '确认发送').click())
  await button(slow, '重新编辑').click()
  await expect(panel).toBeVisible()
  sandbox.control('release')
  await expect(panel).toBeHidden()

  const next = log.locator(`#toBottom${sandbox.control('suggestAnswer', {})}`)
  await loseReply(app.page, '/im-message/delete')
  await button(next, '忽略这条回复').click()
  await app.expectToast('可能已提交成功')
  await button(next, '忽略这条回复').click()
  await expect(next).toBeHidden()
})

test('a suggested answer asks before it goes out, if the patient has long gone on writing', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  const sent = () => sandbox.received('/orvenaReplyTemplate/send').length
  const id = sandbox.control('suggestAnswer', {}) as string
  messageOf(sandbox.world, id).createTimestamps -= 600_000
  sandbox.control('patientWrites', { text: '现在便血了' })
  const log = await openChat(app, sandbox)
  const send = button(log.locator(`#toBottom${id}`), '确认发送')
  await send.click()
  await answer(app, '取消')
  expect(sent()).toBe(0)

  // The patient dies while the question is open.
  const patient = requireRow(patientsIn(sandbox.world), PATIENT.lung)
  const closed = screen.getByText('患者已去世，不能发送消息')
  await send.click()
  await expect(page.getByRole('dialog')).toContainText('患者之后又发来消息')
  patient.isDeath = true
  await page.clock.fastForward(30_000)
  await expect(closed).toBeVisible()
  await answer(app, '仍然发送')
  await app.expectToast('患者已去世，不能发送消息')
  expect(sent()).toBe(0)

  patient.isDeath = false
  await page.clock.fastForward(30_000)
  await expect(closed).toBeHidden()
  await send.click()
  await answer(app, '仍然发送')
  await expect.poll(sent).toBe(1)
})

test('no suggested answer goes into a chat that has closed', async ({ app, screen, sandbox }) => {
  const patient = PATIENT.dead
  const log = await openChat(app, sandbox, { patient })
  await expect(screen.getByText('患者已去世，不能发送消息')).toBeVisible()
  sandbox.control('suggestAnswer', { patient })
  await button(log, '确认发送').click()
  await app.expectToast('患者已去世，不能发送消息')
  expect(sandbox.received('/orvenaReplyTemplate/send')).toEqual([])
})

test('an edited suggestion moves into the text box when a colleague has answered first', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const panel = screen.getByRole('dialog')
  for (const [text, isHeard] of [
    ['先喝点淡盐水', true],
    ['别吃油腻的', false],
  ] as const) {
    const id = sandbox.control('suggestAnswer', {}) as string
    await button(log.locator(`#toBottom${id}`), '重新编辑').click()
    await panel.getByRole('textbox').fill(text)
    if (isHeard) {
      const answered = {
        from: 'member',
        msgType: 'Text',
        content: '多喝水',
        msgExtData: { autoMsgList: [id] },
      }
      postMessage(sandbox.world, { teamId: TEAM.main, patientId: PATIENT.lung }, answered as never)
    } else {
      removeRows(stored(sandbox), (message) => message.id === id)
      await button(panel, '直接发送').click()
    }
    await app.expectToast('已由同事处理')
    await expect(panel).toBeHidden()
  }
  await expect(boxOf(screen)).toHaveValue('先喝点淡盐水\n别吃油腻的')
})

test('a picture added to a suggested answer can still be sent if a colleague has answered first', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const id = sandbox.control('suggestAnswer', {}) as string
  await button(log.locator(`#toBottom${id}`), '重新编辑').click()
  const panel = screen.getByRole('dialog')
  await chooseFiles(page, () => button(panel, '上传图片').click())
  removeRows(stored(sandbox), (message) => message.id === id)
  await button(panel, '直接发送').click()
  await app.expectToast('已由同事处理')
  await app.restart()
  await openChat(app, sandbox)
  await button(log, '重发').click()
  await expect(log.getByText('未送达')).toBeHidden()
  expect(stored(sandbox).at(-1)).toMatchObject({
    msgType: 'Picture',
    content: expect.stringContaining('/oss/'),
  })
})

test('an edited suggestion is kept if the app ends during its send and a colleague answers first', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const id = sandbox.control('suggestAnswer', {}) as string
  await button(log.locator(`#toBottom${id}`), '重新编辑').click()
  await screen.getByRole('dialog').getByRole('textbox').fill('先喝点淡盐水')
  await app.restartDuring('/orvenaReplyTemplate/send', () => button(screen, '直接发送').click())
  removeRows(stored(sandbox), (message) => message.id === id)
  await button(screen, /Orvena回复未提交/).click()
  await app.expectToast('已由同事处理')
  await expect(boxOf(screen)).toHaveValue('先喝点淡盐水')
})

test('an edited suggestion whose reply got lost is not offered again, nor after the app has ended', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const write = async (text: string) => {
    const id = sandbox.control('suggestAnswer', {}) as string
    await button(log.locator(`#toBottom${id}`), '重新编辑').click()
    await screen.getByRole('dialog').getByRole('textbox').fill(text)
  }
  await write('先喝点淡盐水')
  await chooseFiles(page, () => button(screen, '上传图片').click())
  await loseReply(page, '/orvenaReplyTemplate/send')
  await button(screen, '直接发送').click()
  await app.expectToast('可能已提交成功')
  await button(screen, '直接发送').click()
  await app.expectToast('您已回复该提问')
  await expect(boxOf(screen)).toHaveValue('')
  await expect(log.getByText('未送达')).toBeHidden()

  await write('别吃油腻的')
  await page.route('**/orvenaReplyTemplate/send', async (call) => void (await call.fetch()))
  await button(screen, '直接发送').click()
  await expect(log.getByText('别吃油腻的')).toBeVisible()
  await app.restart()
  await button(screen, /Orvena回复未提交/).click()
  await app.expectToast('您已回复该提问')
  await expect(boxOf(screen)).toHaveValue('')
})

test('the supervisors are changed, and the family is called privately', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home', { storage: { 'search_im_step1-guide': 'true' } })
  // The chat asks again by itself when the socket opens.
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)
  sandbox.control('failNext', { path: '/im/supervisorSetting/get' })
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`)
  await button(screen, '重新加载').click()
  await expect(screen.getByText('当前主管医生：林知远')).toBeVisible()
  await button(screen, '变更').click()
  for (const name of ['林知远', '苏婉清']) await screen.getByRole('checkbox', { name }).click()
  sandbox.control('dropNext', { path: '/team/user/list' })
  await button(screen, '确定').click()
  await app.expectToast('网络不稳定')
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog').last()).toContainText('苏婉清只能用模板回复患者，确定保存？')
  await answer(app, '取消')
  await screen.getByRole('radio', { name: '全员' }).click()
  await button(screen, '确定').click()
  await expect(screen.getByText('当前主管医生：全员')).toBeVisible()
  // The doctor cancels before the change is sent. It would have left the patient without a supervisor.
  await button(screen, '变更').click()
  await screen.getByRole('radio', { name: '全员' }).click()
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog').last()).toContainText('保存后，该患者将暂无主管医生，确定保存？')
  await interrupt(sandbox, '/im/supervisorSetting/get', () => answer(app, '确定'))
  await button(screen, '取消').click()
  sandbox.control('release')

  await pickFromPlusMenu(app, '电话沟通')
  await screen.getByRole('button', { name: /紧急联系人\(配偶\)/ }).click()
  await expect(page.getByRole('dialog', { name: '温馨提示' })).toContainText('138****0001')
  await page.getByRole('button', { name: '确定通话' }).click()
  await expect
    .poll(() => sandbox.received('/patient/temp-phone-get'))
    .toMatchObject([{ callUserType: 'Emergency', patientId: PATIENT.lung }])
  expect(sandbox.received('/im/supervisorSetting/update')).toHaveLength(1)
})

test('an inquiry ends after five rounds, or at once when its prescription was refused', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { team: TEAM.personal, patient: PATIENT.stomach })
  await button(screen, '结束问诊').click()
  await app.expectToast('请至少完成5个回合的交流')

  await openChat(app, sandbox, { team: TEAM.personal, patient: PATIENT.lung })
  await button(screen, '结束问诊').click()
  await app.expectRoute('pages/inquiry/finish-inquiry')

  await openChat(app, sandbox, { team: TEAM.personal, patient: PATIENT.bowel })
  await button(screen, '结束问诊').first().click()
  await button(page.getByRole('dialog'), '仍然结束问诊').click()
  await app.expectRoute('pages/signView')
  expect(sandbox.received('/trade/updateDocAdvice')).toMatchObject([
    { navigateBackDelta: 8888, sendType: 'imInput' },
  ])
})
