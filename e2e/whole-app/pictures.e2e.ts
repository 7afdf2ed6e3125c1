import { fileAt } from '../../sandbox/engine/files'
import { PATIENT } from '../../sandbox/seed/patients'
import { RECORD as LAB_SHEET } from '../../sandbox/seed/records/courses'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { pickFromPlusMenu, openChat } from '../support/chat'
import { chooseFiles, heldFiles, holdUploads, labPhoto, numbered, numbersOf, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'

const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1)
const RECORD = `/pages/dataManage/uploadMedical?patientId=${PATIENT.newcomer}`
const BATCH = '/pages/patient/message/batch?type=Text'

async function chooseRecipient({ screen }: App) {
  await tap(screen, /发送给谁/)
  await screen.getByRole('article').getByRole('checkbox').first().click()
  await tap(screen, '确认')
}

const tiles = ({ screen }: App) => screen.getByRole('button', { name: /^删除图片/ })

test('sixty pages arrive whole and in order, though an upload is refused and another broken off', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD, { as: 'dataManager' })
  sandbox.control('holdNext', { path: '/oss' })
  sandbox.control('refuseUpload')
  sandbox.control('dropNext', { path: '/oss' })
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), await numbered(page, 60))
  await expect(tiles(app)).toHaveCount(60)
  await expect(screen.getByText('还有3张未上传')).toBeVisible()
  await expect(button(screen, '重试')).toHaveCount(2)

  await tap(screen, '拍摄建议')
  await app.back()
  await tap(screen, '保存')
  await app.expectToast('还有3张未上传，完成后自动提交')
  await expect(button(screen, '重试')).toHaveCount(0)
  expect(sandbox.received('/patient/medical-raw/add')).toHaveLength(0)
  sandbox.control('release')
  await app.expectToast('上传成功')
  const [saved] = sandbox.received('/patient/medical-raw/add')
  expect(
    numbersOf(
      sandbox,
      saved?.model.attachment?.map(({ picture }) => picture),
    ),
  ).toEqual(upTo(60))
})

test('pages whose reply was lost are handed in again only after a question', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD, { as: 'dataManager' })
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), await numbered(page, 2))
  await loseReply(page, '/patient/medical-raw/add', () =>
    sandbox.control('failNext', { path: '/patient/medical-raw/list' }),
  )
  await tap(screen, '保存')
  await app.expectToast('可能已提交成功')
  await chooseFiles(page, () => tap(screen, '继续上传'), (await numbered(page, 3)).slice(2))
  await tap(screen, '保存')
  await expect(page.getByRole('dialog')).toContainText('刚才可能已经提交成功')
  await answer(app, '暂不提交')
  await tap(screen, '删除图片2')
  await tap(screen, '删除图片1')
  await tap(screen, '保存')
  await app.expectToast('上传成功')
  const pages = sandbox.received('/patient/medical-raw/add').map(({ model }) =>
    numbersOf(
      sandbox,
      model.attachment?.map(({ picture }) => picture),
    ),
  )
  expect(pages).toEqual([[1, 2], [3]])
})

test('a file that is no picture is named, and the pages around it arrive', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD, { as: 'dataManager' })
  const [first, last] = await numbered(page, 2)
  if (!first || !last) throw new Error('No pictures')
  const jpeg = (name: string, text: string) => ({
    name,
    mimeType: 'image/jpeg',
    buffer: Buffer.from(text, 'latin1'),
  })
  const heic = { name: '3.heic', mimeType: 'image/heic', buffer: Buffer.from('\0\0\0\x18ftypheic\x03') }
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), [
    first,
    jpeg('2.jpg', ''),
    heic,
    jpeg('4.jpg', 'WBC 0.4'),
    last,
    jpeg('6.jpg', `\xff\xd8\xff${'\0'.repeat(5000)}`),
  ])
  await expect(page.getByRole('dialog')).toContainText(
    '第2张（2.jpg）、第4张（4.jpg）、第6张（6.jpg）无法读取',
  )
  await answer(app, '确定')
  await tap(screen, '保存')
  await app.expectToast('上传成功')
  const [saved] = sandbox.received('/patient/medical-raw/add')
  const pages = saved?.model.attachment?.map(({ picture }) => picture)
  expect(numbersOf(sandbox, pages)).toEqual([1, 3, 2])
})

test('a large photo is drawn as a small tile and goes out upright and smaller, a screenshot as it is @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD, { as: 'dataManager' })
  const sheet = await labPhoto(page)
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), [sheet, await photo(page)])
  const drawn = () =>
    screen.getByAltText('图片1').evaluate((tile) => tile instanceof HTMLImageElement && tile.naturalWidth)
  await expect.poll(drawn).toBe(400)
  await tap(screen, '保存')
  await app.expectToast('上传成功')
  const [saved] = sandbox.received('/patient/medical-raw/add')
  const [smaller = '', same = ''] = saved?.model.attachment?.map(({ picture }) => picture ?? '') ?? []
  const sizes = await page.evaluate(async (address) => {
    const picture = Object.assign(new Image(), { src: address })
    await picture.decode()
    return [picture.naturalWidth, picture.naturalHeight]
  }, smaller)
  expect(sizes).toEqual([1875, 2500])
  expect(fileAt(sandbox.world, smaller)?.bytes.length).toBeLessThan(sheet.buffer.length / 2)
  expect(fileAt(sandbox.world, same)?.type).toBe('image/png')
})

test('pages still uploading when the app ended go on, and lost ones can be chosen again', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD, { as: 'dataManager' })
  const files = await numbered(page, 30)
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), files.slice(0, 18))
  await expect(screen.getByAltText(/^图片/)).toHaveCount(18)
  await expect(screen.getByText(/未上传/)).toBeHidden()
  const letUploadsGo = await holdUploads(page)
  await chooseFiles(page, () => tap(screen, '继续上传'), files.slice(18))
  await expect(screen.getByText('还有12张未上传')).toBeVisible()
  await expect.poll(() => heldFiles(page)).toHaveLength(12)

  await app.restart()
  await app.visit(RECORD)
  await expect(screen.getByText('还有12张未上传')).toBeVisible()
  await expect(screen.getByAltText(/^图片/)).toHaveCount(30)
  await screen.getByAltText('图片30').click()
  const whole = screen.getByRole('dialog', { name: '图片预览' }).getByRole('img').last()
  await expect.poll(() => whole.evaluate((img) => Reflect.get(img, 'naturalWidth'))).toBeGreaterThan(0)

  await page.evaluate(() => caches.delete('saved-files'))
  await app.restart()
  letUploadsGo()
  await app.visit(RECORD)
  await expect(screen.getByText('还有12张未上传，请重新选择')).toBeVisible()
  await expect(screen.getByAltText(/^图片/)).toHaveCount(18)
  await tap(screen, '保存')
  await app.expectToast('有12张未上传，请重新选择')
  await interrupt(sandbox, '/oss', () =>
    chooseFiles(page, () => tap(screen, '重新选择图片20'), files.slice(19, 20)),
  )
  await chooseFiles(page, () => tap(screen, '继续上传'), [...files.slice(18, 19), ...files.slice(20)])
  await tap(screen, '保存')
  await app.expectToast('未上传，完成后自动提交')
  await app.back()
  await answer(app, '取消')
  await app.expectToast('尚未提交')
  await tap(screen, '删除图片1')
  await tap(screen, '保存')
  sandbox.control('release')
  await app.expectToast('上传成功')
  const [saved] = sandbox.received('/patient/medical-raw/add')
  expect(
    numbersOf(
      sandbox,
      saved?.model.attachment?.map(({ picture }) => picture),
    ),
  ).toEqual(upTo(30).slice(1))
  await expect.poll(() => app.stored(`form-upload-${PATIENT.newcomer}`)).toBeUndefined()
  await expect.poll(() => heldFiles(page)).toEqual([])
})

test('a save that waits for a broken upload says so on the page that is open by then', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  let left = 3
  let breakOff = () => {}
  const held = new Promise<void>((resolve) => (breakOff = resolve))
  await page.route('**/oss', (route) => (left-- > 0 ? held.then(() => route.abort()) : route.continue()))
  await app.open(RECORD, { as: 'dataManager' })
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), await numbered(page, 1))
  await tap(screen, '保存')
  await app.expectToast('完成后自动提交')
  await app.visit('/pages/user/feedback')
  breakOff()
  await app.expectToast(/上传病历\s还有1张未上传，请重试/)
  await app.back()
  await tap(screen, '保存')
  await app.expectToast('上传成功')
  expect(sandbox.received('/patient/medical-raw/add')).toHaveLength(1)
})

test('an article comes back for its own team, with the picture that was on its way', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const files = await numbered(page, 4)
  const write = (teamId: string) => app.open('/pages/article/teaching-edit', { storage: { teamId } })
  await write(TEAM.paid)
  await screen.getByRole('textbox', { name: '标题' }).fill('淋巴水肿')
  await screen.getByRole('textbox', { name: '正文' }).click()
  sandbox.control('holdNext', { path: '/oss' })
  await chooseFiles(page, () => tap(screen, '插入图片'), files.slice(0, 3))
  await expect(screen.getByText(/^(等待上传|\d+%)$/)).toHaveCount(1)
  const arrived = async () => {
    const stored = JSON.stringify(await app.stored(`form-article-${TEAM.paid}`))
    return numbersOf(sandbox, stored?.match(/http[^"\\]*oss[^"\\]*/g) ?? [])
  }
  await expect.poll(arrived).toHaveLength(2)

  await write(TEAM.digestive)
  await expect(screen.getByRole('textbox', { name: '标题' })).toHaveValue('')
  await write(TEAM.paid)
  await expect(screen.getByAltText('图片')).toHaveCount(3)
  // Inserting a new picture doesn't replace the picture that was tapped before.
  await screen.getByAltText('图片').last().click()
  await chooseFiles(page, () => tap(screen, '插入图片'), files.slice(3))
  await tap(screen, '提交')
  await app.expectToast('保存成功')
  const { content = '' } = sandbox.received('/article/add')[0]?.model ?? {}
  const addresses = Array.from(content.matchAll(/src="([^"]*)/g), ([, address]) => address)
  expect(numbersOf(sandbox, addresses)).toEqual(upTo(4))
})

test('a team keeps its picture, though more is written after it has arrived and the app ends', async ({
  app,
  page,
  screen,
}) => {
  const step = `/pages/team/create-team?teamId=${TEAM.paid}&step=2`
  await app.open(step)
  await chooseFiles(page, () => tap(screen, '上传图片'))
  await expect(screen.getByAltText('图片1')).toBeVisible()
  await expect(screen.getByText('张未上传')).toHaveCount(0)
  await screen.getByLabel('设置欢迎语').fill('欢迎加入')
  await app.restart()
  await app.visit(step)
  await expect(screen.getByLabel('设置欢迎语')).toHaveValue('欢迎加入')
  await expect(screen.getByAltText('图片1')).toBeVisible()
  await expect(screen.getByText('张未上传')).toHaveCount(0)
})

test('nine pictures keep their order when the first is slow: the chat, 群发图文 and an article', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const files = await numbered(page, 9)
  async function choose(name: string, open = () => tap(screen, name)) {
    await interrupt(sandbox, '/oss', () => chooseFiles(page, open, files))
  }
  async function release() {
    await app.expectToast('还有1张未上传，完成后自动提交')
    sandbox.control('release')
  }

  await openChat(app, sandbox, { storage: { teamId: TEAM.main } })
  await choose('图片', () => pickFromPlusMenu(app, '图片'))
  await expect.poll(() => sandbox.received('/media/file/upload/auth/get')).toHaveLength(9)
  sandbox.control('release')
  await expect.poll(() => sandbox.received('/im-message/send')).toHaveLength(9)
  const messages = sandbox.received('/im-message/send')
  expect(
    numbersOf(
      sandbox,
      messages.map(({ content }) => content),
    ),
  ).toEqual(upTo(9))

  await app.visit(BATCH)
  await chooseRecipient(app)
  await choose('上传图片')
  await expect(screen.getByText('还有1张未上传')).toBeVisible()
  await tap(screen, '发送')
  await answer(app, '发送')
  await release()
  await app.expectToast('发送成功')
  const [sent] = sandbox.received('/im-message/batch-send')
  expect(numbersOf(sandbox, sent?.msgExtData?.pictureUrl)).toEqual(upTo(9))

  await app.visit('/pages/article/teaching-edit')
  await screen.getByRole('textbox', { name: '标题' }).fill('化疗方案（新）')
  await screen.getByRole('textbox', { name: '正文' }).click()
  await choose('插入图片')
  await expect(screen.getByAltText('图片')).toHaveCount(9)
  await expect(screen.getByText(/^(等待上传|\d+%)$/)).toHaveCount(1)
  await tap(screen, '提交')
  await release()
  await app.expectToast('保存成功')
  const { title, content: written = '' } = sandbox.received('/article/add')[0]?.model ?? {}
  expect(title).toBe('化疗方案（新）')
  const addresses = Array.from(written.matchAll(/src="([^"]*)/g), ([, address]) => address)
  expect(numbersOf(sandbox, addresses)).toEqual(upTo(9))
})

test('a message that is left while it waits for a picture stays as a draft, and can be corrected once it is stopped', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const picture = await numbered(page, 1)
  const send = async () => {
    await interrupt(sandbox, '/oss', () => chooseFiles(page, () => tap(screen, '上传图片'), picture))
    await tap(screen, '发送')
    await answer(app, '发送')
    await app.expectToast('还有1张未上传，完成后自动提交')
  }
  await app.open('/pages/user', { storage: { teamId: TEAM.main } })
  await app.visit(BATCH)
  await chooseRecipient(app)
  await screen.getByRole('textbox').fill('周三停诊')
  await send()
  await app.back()
  await expect(page.getByRole('dialog')).toContainText('还有1张图片未上传，内容尚未发送')
  await expect(app.toast).toBeHidden()
  await answer(app, '保存')
  await app.expectRoute('pages/user')
  sandbox.control('release')

  await app.visit(BATCH)
  await expect(screen.getByText('张未上传')).toHaveCount(0)
  await chooseRecipient(app)
  await send()
  await app.back()
  await answer(app, '取消')
  await screen.getByRole('textbox').fill('周四停诊')
  sandbox.control('release')
  await tap(screen, '发送')
  await answer(app, '发送')
  await app.expectToast('发送成功')
  const sent = sandbox.received('/im-message/batch-send')
  expect(sent.map(({ messageContent }) => messageContent)).toEqual(['周四停诊'])
  expect(numbersOf(sandbox, sent[0]?.msgExtData?.pictureUrl)).toEqual([1, 1])
})

test('pictures chosen without a network arrive once it is back, and are in the draft after the app has ended', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user')
  await app.visit('/pages/user/feedback')
  await screen.getByRole('textbox').fill('图表打不开')
  const files = await numbered(page, 3)
  await page.context().setOffline(true)
  await chooseFiles(page, () => tap(screen, '上传图片'), files)
  await expect(button(screen, '重试')).toHaveCount(3)
  await app.back()
  await answer(app, '保存')
  await page.context().setOffline(false)
  const kept = async () => JSON.stringify(await app.stored('form-feedback')).match(/http[^"]+/g) ?? []
  await expect.poll(async () => numbersOf(sandbox, await kept())).toEqual(upTo(3))

  await app.restart()
  await app.visit('/pages/user/feedback')
  await tap(screen, '发送')
  await app.expectToast('提交成功')
  expect(numbersOf(sandbox, sandbox.received('/feedback/add')[0]?.attchmentObj)).toEqual(upTo(3))
})

test('a tap beside the ✕ of a small picture shows the picture', async ({ app, page, screen }) => {
  await app.open('/pages/user/feedback')
  await chooseFiles(page, () => tap(screen, '上传图片'), await numbered(page, 2))
  const tile = screen.getByRole('listitem').first()
  const { width = 0, height = 0 } = (await tile.boundingBox()) ?? {}
  await tile.click({ position: { x: width / 2 + 4, y: height / 2 - 4 } })
  await expect(screen.getByRole('dialog', { name: '图片预览' })).toContainText('1/2')
})

test('a photo that failed to load shows once the network is back', async ({ app, page, screen }) => {
  const broken = screen.locator('img[data-broken]')
  await page.route('**/oss/**', (route) => route.abort())
  await app.open(`/pages/patient/recorddetail/detail?id=${LAB_SHEET.lungBlood}`)
  await expect(broken).toHaveCount(1)
  await page.unroute('**/oss/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(broken).toHaveCount(0)
})
