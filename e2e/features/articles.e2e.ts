import type { Locator } from '@playwright/test'
import { idsOf } from '@/common/lists'
import { ARTICLE, articlesIn, LIBRARY_TOPICS } from '../../sandbox/seed/articles'
import { NEWS } from '../../sandbox/seed/news'
import { PATIENT } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { App, Start } from '../support/app'
import { answer, pickFromMenu, tap } from '../support/buttons'
import { pickFromPlusMenu, openChat } from '../support/chat'
import { chooseFiles, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'

const lead: Start = { storage: { teamId: TEAM.main } }
const reader: Start = { storage: { 'new-list-guide': 'true', 'column-detail-guide': 'true' } }
const LIST = '/pages/article/teaching-list'

const row = (screen: Locator, name: string) => screen.getByRole('group', { name })

const choose = ({ screen }: App, action: string) => pickFromMenu(screen, '更多', action)

async function filterBy({ screen }: App, category: string) {
  await tap(screen, '筛选')
  await screen.getByRole('dialog').getByRole('button', { name: category }).first().click()
  await tap(screen.getByRole('dialog'), '确定')
}

async function insert({ page, screen }: App, tool: string, name: string, mimeType: string) {
  await chooseFiles(page, () => tap(screen, tool), [{ ...(await photo(page)), name, mimeType }])
}

test('five articles of both tabs go into the chat, and no sixth', async ({ app, screen, sandbox }) => {
  await openChat(app, sandbox, { patient: PATIENT.bowel })
  await pickFromPlusMenu(app, '患教资料')
  const own = ['门诊就诊流程', '住院物品清单', '漏服药物怎么办']
  const library = ['肺癌的分期是什么意思', '肺癌免疫治疗常见问题']
  for (const name of own) await screen.getByRole('checkbox', { name }).check()
  await screen.getByRole('tab', { name: '公共患教' }).click()
  for (const name of library) await screen.getByRole('checkbox', { name }).check()
  await screen.getByRole('checkbox', { name: '肺癌出院后' }).click()
  await app.expectToast('单次最多可选5篇')
  await interrupt(sandbox, '/im-message/send', () => tap(screen, '确定'))
  await app.expectToast('正在发送')
  sandbox.control('release')
  await app.expectToast('发送成功')
  await app.back()

  await app.expectRoute('pages/inquiry/index')
  for (const title of [...own, ...library]) await expect(screen.getByText(title)).toBeAttached()
  await screen.getByText('肺癌免疫治疗常见问题').click()
  await expect(screen).toContainText('日常要点')
  await expect(screen.getByRole('button', { name: /更多|收录/ })).toBeHidden()
})

test('an article is written, found by its new tag, retitled and deleted @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(LIST, lead)
  await tap(screen, '添加患教')
  await screen.getByRole('textbox', { name: '标题' }).fill('置管护理')
  await tap(screen, '提交')
  await app.expectToast('请填写正文')
  await screen.getByRole('button', { name: '添加标签' }).click()
  await app.expectRoute('pages/patient/manage/tag/updateTag')
  await screen.locator('input').fill('导管')
  await tap(screen, '完成')

  await screen.getByRole('textbox', { name: '正文' }).click()
  await tap(screen, '修改文字样式')
  await tap(screen, '标题')
  await page.keyboard.type('每周换药\n')
  await insert(app, '插入图片', 'arm.png', 'image/png')
  await expect(screen.getByAltText('图片')).toBeVisible()
  await interrupt(sandbox, '/media/file/upload/auth/get', () =>
    insert(app, '插入视频', 'care.mp4', 'video/mp4'),
  )
  await expect(screen).toContainText('上传中')
  await tap(screen, '提交')
  sandbox.control('release')
  await app.expectRoute('pages/article/teaching-list')
  const [written] = sandbox.received('/article/add')
  expect(written?.model.content).toMatch(/^<h2>每周换药<\/h2><p><img .*alt="图片"/)
  expect(written?.model.videoUrl).toContain('/oss/')

  await filterBy(app, '导管')
  await expect(screen.getByRole('group')).toHaveCount(1)
  await row(screen, '置管护理').getByRole('button').click()
  await choose(app, '编辑')
  await screen.getByRole('button', { name: '播放视频1' }).click()
  await expect(screen.locator('video')).toBeVisible()
  await app.back()
  await expect(screen.locator('video')).toBeHidden()
  await screen.getByRole('textbox', { name: '标题' }).fill('PICC护理')
  await tap(screen, '提交')
  await expect(screen.getByRole('heading', { name: 'PICC护理' })).toBeVisible()
  expect(sandbox.received('/article/update')).toMatchObject([
    { model: { ...written?.model, title: 'PICC护理', publishTime: expect.any(String) } },
  ])

  await choose(app, '删除')
  await tap(page.getByRole('dialog'), '确定')
  await expect(screen).toContainText('暂无模板')
})

test('a new title leaves the body and the tags of an article as they were', async ({
  app,
  screen,
  sandbox,
}) => {
  const stored = () => requireRow(articlesIn(sandbox.world), ARTICLE.styled)
  const { content, categoryIds } = stored()
  await app.open(`/pages/article/teaching-detail?id=${ARTICLE.styled}&type=my`, lead)
  sandbox.control('failNext', { path: '/category/list' })
  await choose(app, '编辑')
  await screen.getByRole('textbox', { name: '正文' }).getByText('胸腹部CT').click()
  await screen.getByRole('textbox', { name: '标题' }).fill('复查时间表')
  sandbox.control('dropNext', { path: '/article/update' })
  await tap(screen, '提交')
  await app.expectToast('网络不稳定')
  await tap(screen, '提交')
  await app.expectRoute('pages/article/teaching-detail')
  expect(stored()).toMatchObject({ title: '复查时间表', content, categoryIds })
  await expect(screen.locator('script')).toHaveCount(0)
})

test('a title of the public library, too long for the field, stays when something else is changed', async ({
  app,
  screen,
  sandbox,
}) => {
  const title = '靶向药治疗期间出现皮疹应该怎样护理'
  const stored = () => requireRow(articlesIn(sandbox.world), ARTICLE.chemo)
  stored().title = title
  await app.open(`/pages/article/teaching-edit?id=${ARTICLE.chemo}&type=edit`, lead)
  await screen.getByRole('switch').click()
  await tap(screen, '提交')
  await app.expectToast('修改成功')
  expect(stored()).toMatchObject({ title, sharePublic: true })
})

test('an article is shown to readers exactly as it was typed and pasted', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const body = screen.getByRole('textbox', { name: '正文' })
  const paste = (content: Record<string, string>) =>
    body.evaluate((element, texts) => {
      const clipboardData = new DataTransfer()
      for (const [type, text] of Object.entries(texts)) clipboardData.setData(type, text)
      element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    }, content)
  const typed = ['> 38.5℃ 立即就诊', '- 3度以下', '1. 甲  乙', '5 *2* 片', '', 'www.example.com 。']

  await app.open(LIST, lead)
  await tap(screen, '添加患教')
  await screen.getByRole('textbox', { name: '标题' }).fill('复诊')
  await body.click()
  await page.keyboard.type(`${typed.join('\n')}\n`)
  await paste({ 'text/plain': '每次 **半片**\n\n# 饭后' })
  await page.keyboard.press('Enter')
  await paste({
    'text/html':
      '<div>见<ins>视频</ins><video></video></div><div><br></div>' +
      '<p style="text-indent: 2em">低于1.5×10<sup>9</sup>/L，多喝H<sub>2</sub>O</p>',
  })
  await tap(screen, '提交')
  await app.expectRoute('pages/article/teaching-list')

  const lines = [...typed, '每次 **半片**', '', '# 饭后', '见视频', '', '低于1.5×109/L，多喝H2O']
  const expectRead = async (ending = '') => {
    const article = screen.locator('.markup')
    await expect(article.locator('sup')).toHaveText('9')
    await expect(article.locator('sub')).toHaveText('2')
    await expect(article.locator('u')).toHaveText('视频')
    await expect(article.locator('video')).toHaveCount(1)
    await expect(article.locator('p').last()).toHaveCSS('text-indent', '32px')
    const shown = await article.locator('p').evaluateAll((all) =>
      // A line without height is invisible, so it doesn't count.
      all.flatMap((line) => (line.clientHeight ? line.textContent.replaceAll('\u00a0', ' ') : [])),
    )
    expect(shown).toEqual([...lines.slice(0, -1), lines.at(-1) + ending])
    await expect(article.locator('a, li, strong, em, blockquote')).toHaveCount(0)
  }
  await row(screen, '复诊').getByRole('button').click()
  await expectRead()
  await choose(app, '编辑')
  await body.click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type('。')
  await tap(screen, '提交')
  await app.expectRoute('pages/article/teaching-detail')
  await expect(screen.locator('.markup')).toContainText('H2O。')
  await expectRead('。')
  expect(sandbox.received('/article/update')).toHaveLength(1)
})

test('an article that is renamed while it is picked for a chat goes out under its new name', async ({
  app,
  screen,
  sandbox,
}) => {
  const stored = () => requireRow(articlesIn(sandbox.world), ARTICLE.chemo)
  const { categoryIds = [], title = '' } = stored()
  stored().categoryIds = [...categoryIds, ...idsOf(LIBRARY_TOPICS[0]?.children ?? [])]
  await openChat(app, sandbox)
  await pickFromPlusMenu(app, '患教资料')
  await screen.getByRole('checkbox', { name: title }).check()
  await row(screen, title).getByRole('button').first().click()
  await choose(app, '编辑')
  await screen.getByRole('textbox', { name: '标题' }).fill('新名称')

  await app.visit('/pages/article/teaching-edit?type=add')
  await screen.getByRole('button', { name: '添加标签' }).click()
  await screen.getByRole('button', { name: '营养饮食' }).click()
  await tap(screen, '完成')
  await app.back()
  await answer(app, '暂不保存')

  await expect(screen.getByRole('textbox', { name: '标题' })).toHaveValue('新名称')
  await app.back()
  await answer(app, '保存并离开')
  await app.expectRoute('pages/article/teaching-detail')
  expect(stored()).toMatchObject({ title: '新名称', categoryIds })
  await app.back()
  await tap(screen, '确定')
  await app.expectToast('发送成功')
  expect(sandbox.received('/im-message/send')).toMatchObject([{ content: '新名称' }])
})

test("a clinic's chat offers the articles of the doctor's care group", async ({ app, screen, sandbox }) => {
  await openChat(app, sandbox, { team: TEAM.personal })
  await pickFromPlusMenu(app, '患教资料')
  await screen.getByRole('checkbox', { name: '门诊就诊流程' }).check()
  await tap(screen, '确定')
  await app.expectToast('发送成功')
  expect(sandbox.received('/im-message/send')).toMatchObject([
    { chatroomId: roomId(TEAM.personal, PATIENT.lung), content: '门诊就诊流程' },
  ])
})

test('an article that a link opens stays in its team', async ({ app, screen, sandbox }) => {
  const stored = () => requireRow(articlesIn(sandbox.world), ARTICLE.chemo)
  const { teamId } = stored()
  await app.open(`/pages/article/teaching-edit?type=edit&id=${ARTICLE.chemo}`, {
    storage: { teamId: TEAM.paid },
  })
  await screen.getByRole('textbox', { name: '标题' }).fill('新名称')
  await tap(screen, '提交')
  await app.expectToast('修改成功')
  expect(stored()).toMatchObject({ title: '新名称', teamId })
})

test('whoever leaves an article that got no reply reads that it may have arrived', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(LIST, lead)
  await tap(screen, '添加患教')
  await screen.getByRole('textbox', { name: '标题' }).fill('放疗护理')
  await screen.getByRole('textbox', { name: '正文' }).fill('不要搓洗')
  await loseReply(page, '/article/add', () => sandbox.control('dropNext', { path: '/article/list' }))
  await tap(screen, '提交')
  await app.expectToast('可能已提交成功')
  await app.back()
  await expect(page.getByRole('dialog')).toContainText('可先查看')
})

test('a public article is included, pinned and excluded', async ({ app, page, screen, sandbox }) => {
  const title = '肺癌免疫治疗常见问题'
  const openOriginal = async () => {
    await screen.getByRole('tab', { name: '公共患教' }).click()
    await filterBy(app, '治疗与用药')
    await expect(screen.getByRole('group')).toHaveCount(2)
    await row(screen, title).getByRole('button').click()
  }
  await app.open(LIST, lead)
  await openOriginal()
  await loseReply(page, '/article/add')
  await tap(screen, '收录')
  await app.expectToast('收录成功')
  // The team's copy is its own: its edits are not offered to the library.
  expect(sandbox.received('/article/add')[0]?.model).toMatchObject({ sharePublic: false })
  await screen.getByRole('tab', { name: '我的患教' }).click()
  await row(screen, title).hover()
  await page.mouse.down()
  await page.mouse.move(20, (await row(screen, title).boundingBox())?.y ?? 0, { steps: 5 })
  await page.mouse.up()
  await screen.getByRole('button', { name: '置顶', exact: true }).first().click()
  await expect(row(screen, title)).toContainText('置顶')

  await openOriginal()
  await tap(screen, '取消收录')
  await answer(app, '确定')
  await screen.getByRole('tab', { name: '我的患教' }).click()
  await expect(row(screen, '门诊就诊流程')).toBeVisible()
  await expect(row(screen, title)).toBeHidden()
})

test('an article that is excluded, or deleted without a reply, is no longer picked for the batch message', async ({
  app,
  page,
  screen,
}) => {
  const title = '肺癌免疫治疗常见问题'
  const onOriginal = async (action: string) => {
    await screen.getByRole('tab', { name: '公共患教' }).click()
    await row(screen, title).getByRole('button').click()
    await tap(screen, action)
    if (action === '取消收录') await answer(app, '确定')
    await screen.getByRole('tab', { name: '我的患教' }).click()
  }
  await app.open('/pages/patient/message/new_batch', lead)
  await screen.getByRole('button', { name: /^患教/ }).click()
  const openList = () => tap(screen, '选择患教')
  await openList()
  await onOriginal('收录')
  await screen.getByRole('checkbox', { name: title }).check()
  await tap(screen, '确定')
  await openList()
  await expect(screen).toContainText('已选择患教：1篇')
  await onOriginal('取消收录')
  await expect(screen).toContainText('已选择患教：0篇')
  expect(await app.stored('patientEducation_mass')).toEqual([])

  await screen.getByRole('checkbox', { name: '漏服药物怎么办' }).check()
  await row(screen, '漏服药物怎么办').getByRole('button').first().click()
  await loseReply(page, '/article/delete')
  await choose(app, '删除')
  await answer(app, '确定')
  await expect(screen).toContainText('文章被绑架到外太空了')
  await app.back()
  await expect(screen).toContainText('已选择患教：0篇')
})

test('an article takes at most nine pictures', async ({ app, screen, sandbox }) => {
  const article = requireRow(articlesIn(sandbox.world), ARTICLE.chemo)
  article.content = article.content?.repeat(9)
  await app.open(`/pages/article/teaching-edit?type=edit&id=${ARTICLE.chemo}`, lead)
  await screen.getByText('日常要点').first().click()
  await tap(screen, '插入图片')
  await app.expectToast('最多上传9张图片')
})

test('news from a link is shared to WeChat, and back leads home', async ({ app, screen }) => {
  await app.provide('share', () => ({ toWeChat: async () => {} }))
  await app.open('/pages/news/list', reader)
  await screen.getByRole('button', { name: '专题' }).first().click()
  await tap(screen, '分享')
  await tap(screen, '朋友圈')
  await expect
    .poll(() => app.provided('share.toWeChat'))
    .toMatchObject([['WXSceneTimeline', { summary: '肺癌专题：梳理近期证据，给出随访建议。' }]])
  await app.back()
  await expect(screen.getByRole('dialog')).toBeHidden()
  await app.back()
  await app.expectRoute('pages/news/list')

  const link = encodeURIComponent(`tavio://pages/column-detail?id=${NEWS.illustrated}`)
  await app.page.goto(`${app.page.url().split('#')[0]}?link=${link}`)
  await app.expectRoute('pages/column-detail')
  await expect(app.page).toHaveURL(/column-detail/)
  await app.back()
  await app.expectRoute('pages/home')
})

test('news is sorted, liked, saved and shared, which counts as one view @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const [mostRead] = articlesIn(sandbox.world)
    .filter(({ categoryIds }) => categoryIds?.includes('column-1-2'))
    .sort((a, b) => Number(b.viewCount) - Number(a.viewCount))
  const { id, title = '', viewCount = 0, likeCount = 0 } = mostRead ?? {}
  await app.open('/pages/home', reader)
  await screen.getByRole('button', { name: '学术资讯' }).click()
  await expect(screen.getByRole('button', { name: '指南解读', pressed: true })).toBeVisible()
  await tap(screen, '排序')
  await screen.getByRole('menuitem', { name: '阅读量' }).click()
  const first = screen.getByRole('button', { name: '专题' }).first()
  await expect(first).toContainText(title)
  await first.click()

  await tap(screen, /^点赞/)
  await expect(screen.getByRole('button', { name: '点赞' })).toHaveText(`点赞${likeCount + 1}`)
  await tap(screen, /^收藏/)
  await expect(screen).toContainText('收藏成功')
  await tap(screen, '分享')
  await tap(screen, '复制链接')
  await app.expectToast('已复制链接')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(`id=${id}`)
  await screen.getByAltText('主要结果').click()
  await expect(screen).toContainText(/2\s*\/\s*3/)

  expect(mostRead?.viewCount).toBe(viewCount + 1)
  await app.open('/pages/user/favorite')
  await expect(screen).toContainText(title)
})

test('an article for a newer app offers the update, and keeps no failed package', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.provide('installer', () => ({ install: () => Promise.reject(new Error('no room')) }))
  await app.open(`/pages/column-detail?id=${NEWS.needsUpdate}`, reader)
  await expect(screen).toContainText('当前系统版本不支持查看此内容')
  await tap(screen, '立即更新')
  await app.expectToast('未能获取更新包')
  sandbox.control('answerNext', {
    path: '/actions/app-version/get',
    json: JSON.stringify({ success: true, data: { wgtUrl: sandbox.url } }),
  })
  await tap(screen, '立即更新')
  await app.expectToast('下载失败')
  sandbox.control('offerUpdate', { kind: 'installer' })
  await tap(screen, '立即更新')
  await app.expectToast('更新失败')
  await expect.poll(() => app.stored('app-version-key99000000')).toBeUndefined()
  expect(sandbox.received('/actions/app-version/get').at(-1)).not.toHaveProperty('source')
})

test('a doctor without a team hears so before the writing, and can create one', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(LIST, { as: 'teamless' })
  await tap(screen, '添加患教')
  await expect(app.page.getByRole('dialog')).toContainText('您没有团队，请先创建团队')
  await answer(app, '立即创建')
  await app.expectRoute('pages/team/add')
  await screen.getByLabel('团队名称').fill('康复随访组')
  await tap(screen, '开始设置团队信息')
  await app.expectRoute('pages/team/create-team')

  await app.open(LIST, { as: 'teamless' })
  await tap(screen, '添加患教')
  await screen.getByRole('textbox', { name: '标题' }).fill('置管护理')
  await screen.getByRole('textbox', { name: '正文' }).fill('每周冲管')
  await tap(screen, '提交')
  await app.expectToast('保存成功')
  expect(sandbox.received('/article/add')).toHaveLength(1)
})
