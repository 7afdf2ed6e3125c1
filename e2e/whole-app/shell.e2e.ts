import { postMessage } from '../../sandbox/chat/post'
import { fileAt } from '../../sandbox/engine/files'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { answer, button, tap } from '../support/buttons'
import { pickFromPlusMenu, hold, menuOf, openChat, speak } from '../support/chat'
import { labPhoto } from '../support/files'
import { expect, test } from '../support/journey'
import { enterShell } from '../support/shell'

const CHAT = `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`

for (const os of ['android', 'ios'] as const) {
  test(`${os}: a link opens its page, whether it starts the app or finds it running`, async ({ app }) => {
    const shell = await enterShell(app, os)
    await shell.tell('App', 'appUrlOpen', { url: 'tavio://pages/user/feedback' })
    await app.open()
    await app.expectRoute('pages/user/feedback')
    await shell.tell('App', 'appUrlOpen', { url: 'tavio://pages/patient/list' })
    await expect.poll(app.routes).toEqual(['pages/patient/list'])
  })

  test(`${os}: a voice message is spoken after one question for the microphone`, async ({
    app,
    screen,
    sandbox,
  }) => {
    const shell = await enterShell(app, os)
    const log = await openChat(app, sandbox)
    await tap(screen, '切换到语音')
    await speak(app)
    await expect(
      log
        .getByRole('article')
        .last()
        .getByRole('button', { name: /播放语音/ }),
    ).toBeVisible()
    await expect.poll(() => sandbox.received('/im-message/send')).toMatchObject([{ msgType: 'Voice' }])
    expect(shell.asked('System.ask')).toEqual(['RECORD_AUDIO'])
  })

  test(`${os}: a lab sheet is photographed and uploaded`, async ({ app, page, screen, sandbox }) => {
    const shell = await enterShell(app, os)
    await app.open(`/pages/dataManage/uploadMedical?patientId=${PATIENT.newcomer}`, { as: 'dataManager' })
    const sheet = await labPhoto(page)
    if (os === 'android') {
      await tap(screen, '点击拍照上传病历')
      await expect.poll(() => shell.asked('System.ask')).toEqual(['CAMERA'])
    }
    const camera = page.waitForEvent('filechooser')
    await tap(screen, '点击拍照上传病历')
    // The web view of an iPhone offers the camera itself, so the app doesn't ask.
    if (os === 'android') await tap(page.getByRole('dialog'), '拍照')
    expect(await (await camera).element().getAttribute('capture')).toBe(
      os === 'android' ? 'environment' : null,
    )
    await (await camera).setFiles([sheet])
    await expect(button(screen, '图片1')).toBeVisible()
    await tap(screen, '保存')
    await app.expectToast('上传成功')
    const [saved] = sandbox.received('/patient/medical-raw/add')
    expect(fileAt(sandbox.world, saved?.model.attachment?.[0]?.picture ?? '')?.type).toBe('image/jpeg')
  })

  test(`${os}: a picture is saved to the album, or the doctor hears that it was not`, async ({
    app,
    screen,
    sandbox,
  }) => {
    const shell = await enterShell(app, os)
    const log = await openChat(app, sandbox)
    await log.getByRole('img', { name: '图片', exact: true }).first().click()
    const viewer = screen.getByRole('dialog', { name: '图片预览' })
    await tap(viewer, '保存')
    await app.expectToast('保存成功')
    const [file] = shell.asked(os === 'android' ? 'Phone.savePicture' : 'Filesystem.writeFile')
    expect(file).toMatchObject({ data: expect.stringMatching(/^[\w+/]{100,}=*$/) })

    const refuse = () => Promise.reject(new Error('no room'))
    shell.play(os === 'android' ? { Phone: { savePicture: refuse } } : { Filesystem: { writeFile: refuse } })
    await tap(viewer, '保存')
    await app.expectToast('保存失败')
  })

  test(`${os}: a Word file opens in another app, or the doctor hears that none can`, async ({
    app,
    page,
    sandbox,
  }) => {
    const shell = await enterShell(app, os)
    await page.route('**/plan.docx', (route) => route.fulfill({ body: 'Word' }))
    const log = await openChat(app, sandbox)
    // The file has no extension, which the phone needs, and its name points to another folder.
    const file = { name: '../复诊安排', fileType: 'Word' }
    const content = `${sandbox.url}/plan.docx`
    postMessage(
      sandbox.world,
      { teamId: TEAM.main, patientId: PATIENT.lung },
      { from: 'patient', msgType: 'File', content, msgExtData: file },
    )
    await log.getByRole('button', { name: file.name }).click()
    const [method, name] =
      os === 'android' ? (['Phone.openFile', 'name'] as const) : (['Filesystem.writeFile', 'path'] as const)
    await expect
      .poll(() => shell.asked(method))
      .toMatchObject([{ [name]: '.._复诊安排.docx', data: Buffer.from('Word').toString('base64') }])
    const refuse = () => Promise.reject(new Error('not opened'))
    shell.play(os === 'android' ? { Phone: { openFile: refuse } } : { Share: { share: refuse } })
    await log.getByRole('button', { name: file.name }).click()
    await app.expectToast('打开失败')
  })
}

test('a refused microphone is explained, and leads to the settings once it is refused for good', async ({
  app,
  screen,
  sandbox,
}) => {
  const shell = await enterShell(app, 'android')
  const explainer = screen.getByRole('status').filter({ hasText: 'TAVIO对麦克风权限申请说明' })
  await openChat(app, sandbox)
  shell.answers.RECORD_AUDIO = 'prompt-with-rationale'
  await tap(screen, '切换到语音')
  await expect(explainer).toBeVisible()
  await shell.back()
  await expect(explainer).toBeHidden()

  shell.answers.RECORD_AUDIO = 'denied'
  await tap(screen, '切换到语音')
  await answer(app, '去设置')
  expect(shell.asked('Phone.openSettings')).toHaveLength(1)
  await tap(screen, '切换到语音')
  await speak(app)
  await expect.poll(() => sandbox.received('/im-message/send')).toMatchObject([{ msgType: 'Voice' }])
})

test('a camera that is refused is asked for once', async ({ app, screen }) => {
  const shell = await enterShell(app, 'ios')
  shell.answers.CAMERA = 'prompt-with-rationale'
  await app.open('/pages/dataManage/patient', { as: 'dataManager' })
  await tap(screen, '扫一扫')
  await expect(screen.getByText('无法使用相机，可从相册选择二维码')).toBeVisible()
  expect(shell.asked('System.ask')).toEqual(['CAMERA'])
})

test('the back key closes what is open, then the page, and puts the app aside on a tab', async ({
  app,
  screen,
}) => {
  const shell = await enterShell(app, 'android')
  await app.open('/pages/home', { storage: { 'search_im_step1-guide': 'true' } })
  const statusBar = () => shell.asked('Phone.paintStatusBar').at(-1)
  await expect.poll(statusBar).toEqual({ color: '#2f63ee', isDark: true })
  await app.visit(CHAT)
  const log = screen.getByRole('log')
  await expect.poll(statusBar).toEqual({ color: '#fdf0d5', isDark: false })
  const plus = screen.getByRole('group', { name: '更多功能' })
  await pickFromPlusMenu(app, '电话沟通')
  await expect(screen.getByRole('dialog', { name: '隐私电话呼出' })).toBeVisible()
  await shell.back()
  await expect(screen.getByRole('dialog')).toBeHidden()
  await expect(plus).toBeVisible()
  await shell.back()
  await expect(plus).toBeHidden()
  await menuOf(app, log.getByRole('article').last())
  await shell.back()
  await expect(screen.getByRole('menu')).toBeHidden()
  await log.getByRole('img', { name: '图片', exact: true }).first().click()
  const viewer = screen.getByRole('dialog', { name: '图片预览' })
  await hold(viewer, viewer.getByText('保存图片'))
  await shell.back()
  await expect(viewer.getByText('保存图片')).toBeHidden()
  await expect(viewer).toBeVisible()
  await shell.back()
  await expect(viewer).toBeHidden()
  await app.expectRoute('pages/inquiry/index')
  await shell.back()
  await app.expectRoute('pages/home')
  expect(shell.asked('App.minimizeApp')).toEqual([])
  await shell.back()
  await expect.poll(() => shell.asked('App.minimizeApp')).toHaveLength(1)
})

test('the notice that starts the app opens its chat, and more of that chat open no other', async ({
  app,
  page,
}) => {
  await enterShell(app, 'android')
  await app.provide(
    'push',
    (payload) => ({
      clientInfo: async () => ({ clientId: 'client-1' }),
      on(event, listener) {
        const tapNotice = (pagePath: string) => listener({ payload: { pagePath } })
        if (event === 'click') Object.assign(window, { tapNotice })
        if (event === 'click') listener({ payload })
      },
      postLocalNotice() {},
      clearNotices() {},
      setBadge() {},
    }),
    { pagePath: CHAT },
  )
  await app.open()
  await app.expectRoute('pages/inquiry/index')
  // Servers write one address in several ways.
  const others = [CHAT, CHAT.slice(1), `${CHAT}&source=home`]
  await page.evaluate(others.map((address) => `tapNotice('${address}')`).join())
  await expect.poll(app.routes).toEqual(['pages/home', 'pages/inquiry/index'])
})

test('without an installer the system gets the new version, and a forced offer covers no meeting', async ({
  app,
  page,
  sandbox,
}) => {
  const shell = await enterShell(app, 'android')
  const offer = page.getByRole('dialog', { name: '更新提示' })
  sandbox.control('offerUpdate', { kind: 'installer' })
  await app.open()
  await tap(offer, '更新')
  await expect
    .poll(() => shell.asked('System.open'))
    .toEqual([{ url: `${sandbox.url}/oss/updates/tavio.apk` }])
  await shell.back()
  await expect(offer).toBeHidden()

  sandbox.control('offerUpdate', { kind: 'installer', forced: true })
  await app.restart()
  await expect(offer.getByRole('button')).toHaveText(['更新'])
  await shell.back()
  await tap(offer, '更新')
  await expect.poll(() => shell.asked('System.open')).toHaveLength(2)
  await shell.tell('App', 'appUrlOpen', { url: 'tavio://pages/contact' })
  await app.expectRoute('pages/contact')
  await expect(offer).toBeHidden()
})
