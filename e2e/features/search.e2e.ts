import dayjs from 'dayjs'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'

const storage = {
  'search_list_step2-guide': 'true',
  'search_im_step1-guide': 'true',
  'search_im_step2-guide': 'true',
}
const button = (app: App, name: string | RegExp) =>
  app.screen.getByRole('button', { name, exact: true }).first()

async function expectChatAt(app: App, text: string) {
  await app.expectRoute('pages/inquiry/index')
  await expect(app.screen.locator('.located')).toContainText(text)
  await expect(app.screen.locator('.located')).toBeInViewport()
}

test('a keyword leads through the room’s matches to the very message @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/search/search-list', { storage })
  const box = screen.getByRole('searchbox')
  await box.fill('   ')
  await expect(box).toHaveValue('')
  await box.fill('次随访 ')
  await expect(button(app, /杜远志.*20\s*条相关记录/)).toBeVisible()
  await expect(box).toHaveValue('次随访 ')
  await button(app, /杜远志.*20\s*条相关记录/).click()
  await button(app, /第17次随访/).click({ delay: 300 })
  await expectChatAt(app, '第17次随访')
  expect(sandbox.received('/im/group/search').map(({ query }) => query)).toEqual([
    { allTeam: false, keyword: '次随访', searchType: 'Text' },
  ])
})

test('the scope widens the search, and “取消” returns to the shortcuts', async ({ app, screen }) => {
  await app.open('/pages/search/search-list', { storage })
  // The chat of 夏青黛 contains only the card of her inquiry.
  await screen.getByRole('searchbox').fill('夏青黛')
  await expect(button(app, /夏青黛.*问诊/)).toBeVisible()
  await screen.getByRole('searchbox').fill('痰是黄的')
  await expect(screen.getByText('未搜到相关消息')).toBeVisible()
  await screen.getByRole('checkbox', { name: '只看我主管的患者' }).click()
  await expect(screen.locator('mark')).toHaveText(['痰是黄的'])
  await button(app, '取消').click()
  await button(app, '文件').click()
  await app.expectRoute('pages/search/search-list-common')
  await screen.getByRole('searchbox').fill('第三季度')
  await button(app, /林半夏.*\.pdf/).click()
  await expectChatAt(app, '胸部增')
})

test('a nurse, who supervises nobody, searches the chats of all patients', async ({ app, screen }) => {
  await app.open('/pages/search/search-list', { as: 'nurse', storage })
  await screen.getByRole('searchbox').fill('皮疹')
  await expect(button(app, /林半夏.*相关记录/)).toBeVisible()
  await button(app, '取消').click()
  await button(app, '文件').click()
  await expect(button(app, /\.pdf/)).toBeVisible()
})

test('the calendar opens on today, holds its place for older months, and opens a day', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { patient: PATIENT.bowel, storage })
  await button(app, /搜索/).click()
  await app.expectRoute('pages/search/search-im')
  await button(app, '日期').click()
  await expect(screen.getByText('今天')).toBeInViewport()
  const oldest = screen.getByRole('heading', { name: dayjs().subtract(5, 'month').format('YYYY-MM') })
  await oldest.evaluate((heading) => heading.scrollIntoView())
  await expect(screen.getByRole('region')).toHaveCount(12)
  await expect(oldest).toBeInViewport()

  const [first] = messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.bowel))
  await screen
    .getByRole('button', { name: dayjs(first?.createTimestamps).format('YYYY-M-D'), exact: true })
    .click()
  await expectChatAt(app, '第1次随访')
})

test('in the search of a chat, a link opens its message and a picture opens the viewer', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { storage })
  await button(app, /搜索/).click()
  await app.expectRoute('pages/search/search-im')
  await button(app, '图片').click()
  await app.expectRoute('pages/search/search-im-image')
  await button(app, '图片1').click()
  await expect(screen.getByRole('dialog', { name: '图片预览' })).toBeVisible()
  await app.back()
  await expect(screen.getByRole('dialog', { name: '图片预览' })).toBeHidden()
  await app.expectRoute('pages/search/search-im-image')
  await app.back()
  await button(app, '链接').click()
  await button(app, /女儿找到这篇文章/).click()
  await expectChatAt(app, '女儿找到这篇文章')
})

for (const [address, path, former, next] of [
  ['medical/medical-initiate-add-user', '/physician/getFrontPhysicianUser', '陈景行', '江望舒'],
  ['physician/hospital', '/careSite/list', '泓屿', '人民'],
  ['dataManage/patient', '/team/patient/list', '林半夏', '杜远志'],
  ['patient/warning/patients?handler=search', '/team/patient/list', '林半夏', '杜远志'],
] as const) {
  test(`no row of a former search stays: ${address}`, async ({ app, screen, sandbox }) => {
    const as = address === 'dataManage/patient' ? 'dataManager' : 'doctor'
    await app.open(`/pages/${address}`, { as, storage: { teamId: TEAM.main } })
    const row = (text: string) => screen.locator('main').getByText(text).first()
    const find = async (text: string) => {
      await screen.getByRole('searchbox').fill(text)
      await screen.getByRole('searchbox').press('Enter')
    }
    await find(former)
    await expect(row(former)).toBeVisible()

    await interrupt(sandbox, path, () => find(next))
    await expect(screen.getByRole('progressbar')).toBeVisible()
    await expect(row(former)).toBeHidden()
    sandbox.control('release', {})
    await expect(row(next)).toBeVisible()

    sandbox.control('failNext', { path })
    await find(former)
    await button(app, '重新加载').click()
    await expect(row(former)).toBeVisible()
    await expect(row(next)).toBeHidden()
  })
}

test('a search stays with its own chat, whatever is searched above it', async ({ app, sandbox }) => {
  await openChat(app, sandbox, { storage })
  await button(app, '搜索聊天记录').click()
  await app.expectRoute('pages/search/search-im')
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.paid}&patient_id=${PATIENT.breast}`)
  await button(app, '搜索聊天记录').click()
  await app.expectRoute('pages/search/search-im')
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await app.back()
  await app.expectRoute('pages/search/search-im')
  await button(app, '图片').click()
  await app.expectRoute('pages/search/search-im-image')
  await expect
    .poll(() => sandbox.received('/im-message/list').at(-1)?.query)
    .toEqual({ searchType: 'Picture', imChatRoomId: roomId(TEAM.main, PATIENT.lung) })
})

test('the search by date keeps its months after the network was lost', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const [message] = messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung))
  messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung)).unshift({
    ...message!,
    id: 'long-ago',
    createTimestamps: dayjs().subtract(5, 'year').valueOf(),
  })
  await app.open('/pages/search/search-date?searchType=date&source=list')
  const months = screen.getByRole('region')
  const scrollUp = () => screen.locator('.scroller').evaluate((box) => (box.scrollTop = -box.scrollHeight))
  await expect(months).toHaveCount(6)
  await scrollUp()
  await expect(months).toHaveCount(12)
  await page.context().setOffline(true)
  await scrollUp()
  await screen.getByText('加载失败，点击重试').waitFor()
  const before = await months.allInnerTexts()
  await page.context().setOffline(false)
  await expect(screen.getByText('加载失败，点击重试')).toBeHidden()
  await page.waitForLoadState('networkidle')
  expect((await months.allInnerTexts()).slice(-before.length)).toEqual(before)
})
