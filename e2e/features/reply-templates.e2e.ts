import type { Locator } from '@playwright/test'
import { rewritingIn } from '../../sandbox/engine/faults'
import { orvenaTemplatesIn } from '../../sandbox/seed/orvena'
import { reportSheet } from '../../sandbox/seed/pictures'
import { PLAN } from '../../sandbox/seed/plans'
import { replyTemplatesIn } from '../../sandbox/seed/replyTemplates'
import { TEAM } from '../../sandbox/seed/teams'
import { button } from '../support/buttons'
import { pickFromMessageMenu, openChat, speak } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'

const LIST = '/pages/reply-template/list'
const storage = { teamId: TEAM.main }

async function slide(row: Locator, action: string) {
  await button(row, '更多操作').click()
  await button(row, action).click()
}

test('a quick reply is made, tagged, picked and sent @main-road', async ({ app, screen, sandbox }) => {
  const log = await openChat(app, sandbox)
  await screen.getByLabel('消息内容').fill('还没写完')
  await button(screen, '快捷回复').click()
  await button(screen, '添加模板').click()
  await button(screen, '保存').click()
  await app.expectToast('请输入模板内容')
  await screen.getByRole('textbox', { name: '内容' }).fill('抽血前请空腹八小时')
  await screen.getByRole('button', { name: /添加标签/ }).click()
  await button(screen, '心理支持').click()
  await button(screen, '完成').click()
  await expect(screen.getByRole('button', { name: /标签\s*心理支持/ })).toBeVisible()
  await button(screen, '保存').click()

  await button(screen, '筛选').click()
  await button(screen, '心理支持').click()
  await button(screen, '确定').click()
  await expect(screen.getByRole('article')).toHaveCount(2)
  await button(screen, '抽血前请空腹八小时').click()
  const question = screen.getByRole('dialog', { name: '将直接发送给患者' })
  await expect(question).toContainText('抽血前请空腹八小时')
  await button(question, '确定').click()
  await expect(log.getByRole('article').last()).toContainText('抽血前请空腹八小时')
  expect(sandbox.received('/im-message/send')).toMatchObject([{ msgType: 'Remind' }])
  await expect(screen.getByLabel('消息内容')).toHaveValue('还没写完')

  await button(screen, '快捷回复').click()
  await screen.getByText('来院复查请看这两张图').click()
  await expect(question.getByRole('img')).toHaveCount(2)
})

test('a message becomes a template, also for another team', async ({ app, page, screen, sandbox }) => {
  const log = await openChat(app, sandbox)
  await screen.getByLabel('消息内容').fill('多喝水\n少熬夜')
  await button(screen, '发送').click()
  await pickFromMessageMenu(app, log.getByText('少熬夜'), '复制')
  await app.expectToast('复制成功')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('多喝水\n少熬夜')
  await pickFromMessageMenu(app, log.getByText('少熬夜'), '存为模板')
  await expect(screen.getByRole('textbox', { name: '内容' })).toHaveValue('多喝水\n少熬夜')
  await screen.getByRole('switch').click()
  await button(screen, '保存').click()
  await button(screen, '确定').click()
  await app.expectToast('请选择团队')
  await screen.getByRole('checkbox').first().click()
  await button(screen, '确定').dblclick()
  await app.expectRoute('pages/inquiry/index')
  const saved = replyTemplatesIn(sandbox.world).filter(({ content }) => content === '多喝水<br/>少熬夜')
  expect(saved.map(({ teamId }) => teamId)).toEqual([TEAM.main, expect.not.stringMatching(TEAM.main)])
})

test('a draft template about one picture is not offered for the next picture', async ({
  app,
  screen,
  sandbox,
}) => {
  const text = screen.getByRole('textbox', { name: '内容' })
  for (const name of ['皮疹', '甲沟炎']) {
    const pictureUrl = [reportSheet(sandbox.world, name)]
    await app.open('/pages/reply-template/editTemplate?type=add&templateType=Team&source=Im', {
      storage: { ...storage, imTemplate: { contentType: 'Text', content: '', extData: { pictureUrl } } },
    })
    await expect(text).toHaveValue('')
    await text.fill(`${name}的护理`)
  }
})

test('an edited template asks before it closes, and late replies touch nothing else', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const text = screen.getByRole('textbox', { name: '内容' })
  await app.open(LIST, { storage })
  await slide(screen.getByRole('article').first(), '编辑')
  await text.fill('每周复查一次')
  await screen.getByRole('button', { name: /^标签/ }).click()
  await app.expectRoute('pages/patient/manage/tag/updateTag')
  await button(screen, '心理支持').click()
  await button(screen, '完成').click()
  await expect(screen.getByRole('button', { name: /标签.*心理支持/ })).toBeVisible()
  await app.back()
  await button(page.getByRole('dialog'), '暂不保存').click()

  await interrupt(sandbox, '/reply-template/get', () => slide(screen.getByRole('article').first(), '编辑'))
  await app.back()
  await app.expectRoute('pages/reply-template/list')
  await button(screen, '添加模板').click()
  sandbox.control('release')
  await text.fill('多喝水')
  await expect(screen.getByRole('button', { name: '添加标签' })).toBeVisible()
  await app.back()
  await button(page.getByRole('dialog'), '保存并离开').click()
  await expect(screen.getByRole('article').filter({ hasText: '多喝水' })).toBeVisible()
})

test('the tag of a template can be replaced by another', async ({ app, screen, sandbox }) => {
  rewritingIn(sandbox.world).rewrite = (reply, path) =>
    path === '/category/list'
      ? JSON.parse(JSON.stringify(reply).replaceAll('"name":', '"userId":"doctor","name":'))
      : reply
  await app.open('/pages/reply-template/editTemplate?type=edit&id=reply-template-1', { storage })
  await screen.getByRole('button', { name: /^标签/ }).click()
  await button(screen, '移除用药指导').click()
  await button(screen, '营养饮食').click()
  await button(screen, '完成').click()
  await button(screen, '确定').click()
  await app.expectToast('保存成功')
  const [template] = replyTemplatesIn(sandbox.world)
  expect(template?.categoryIds).toEqual([`topic-3-of-${TEAM.main}`])
})

test('the lines of a template stay lines wherever it is used', async ({ app, screen, sandbox }) => {
  for (const template of replyTemplatesIn(sandbox.world))
    if (template.contentType === 'Text') template.content = '多喝水<br/>少熬夜'
  const pick = async () => {
    await button(screen, '选择模板').click()
    await screen.getByText('少熬夜').first().click()
    await button(screen.getByRole('dialog'), '确定').click()
  }

  await app.open('/pages/patient/message/batch?type=Text', { storage })
  await pick()
  await expect(screen.getByRole('textbox')).toHaveValue('多喝水\n少熬夜')

  await app.open('/pages/management-plan/scale-record-detail?id=form-record-1', { storage })
  await pick()
  await expect(screen.getByPlaceholder('请输入干预内容')).toHaveValue('多喝水\n少熬夜')

  await app.open(`/pages/management-plan/edit?id=${PLAN.unused}`, { storage })
  await button(screen, '添加任务').first().click()
  await screen.getByRole('dialog').getByText('提醒', { exact: true }).click()
  await screen.getByText('少熬夜').first().click()
  await button(screen.getByRole('dialog'), '确定').click()
  await app.expectRoute('pages/management-plan/edit')
  await expect(screen.getByText('多喝水 少熬夜')).toBeVisible()
})

test('a voice template is recorded; others are pinned, copied and deleted', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(LIST, { storage })
  const rows = screen.getByRole('article')
  await screen.getByRole('tab', { name: '平台模板' }).click()
  const wish = rows.filter({ hasText: '早日康复' })
  await interrupt(sandbox, '/physician/mark/add/sticky', () =>
    slide(rows.filter({ hasText: '线上沟通' }), '置顶'),
  )
  await slide(wish, '置顶')
  await expect(rows.first()).toContainText('早日康复')
  sandbox.control('release')
  await expect(rows.filter({ hasText: '取消置顶' })).toHaveCount(2)
  await slide(wish, '编辑')
  await button(screen, '另存为个人模板').click()

  await screen.getByRole('tab', { name: '个人模板' }).click()
  await expect(rows).toHaveCount(3)
  await button(screen, '添加模板').click()
  await screen.getByRole('radio', { name: '语音' }).click()
  await screen.getByLabel('语音标题').fill('术后叮嘱')
  await button(screen, '保存').click()
  await app.expectToast('请录入语音')
  await speak(app)
  await app.expectToast('录制完成')
  await button(screen, '保存').click()
  await expect(rows.filter({ hasText: '术后叮嘱' }).getByRole('button', { name: /播放语音/ })).toBeVisible()

  await button(screen, '多选').click()
  await app.back()
  await button(screen, '多选').click()
  await button(screen, '祝您早日康复！').click()
  await rows.last().getByRole('checkbox').click()
  await expect(screen.getByText('已选择标签：2个')).toBeVisible()
  await button(screen.locator('.action-bar'), '删除').click()
  await button(page.getByRole('dialog'), '确定').click()
  await expect(rows).toHaveCount(2)
  expect(sandbox.received('/reply-template/delete')).toMatchObject([{ handleType: 'Personal' }])
  expect(sandbox.received('/reply-template/list').at(-1)?.query).toMatchObject({
    createBy: 'doctor',
    teamId: '',
  })
})

test('all templates but two are imported, also those not loaded yet', async ({ app, screen, sandbox }) => {
  await app.open(`${LIST}?type=orvena`)
  const all = screen.getByRole('checkbox', { name: '全选' })
  await expect(screen.getByRole('article')).toHaveCount(10)
  await all.click()
  await expect(screen.getByText('已选15个模板')).toBeVisible()
  for (const index of [0, 1]) await screen.getByRole('checkbox', { name: '选择这个模板' }).nth(index).click()
  await expect(all).not.toBeChecked()
  await expect(screen.getByText('已选13个模板')).toBeVisible()
  await button(screen, '导入').click()
  await app.expectToast('导入成功')
  expect(orvenaTemplatesIn(sandbox.world).filter(({ id }) => id.includes('new'))).toHaveLength(13)
})

test("a member without the right cannot change the team's templates", async ({ app, screen }) => {
  await app.open(LIST, { as: 'member', storage })
  await expect(screen.getByRole('article').first()).toBeVisible()
  await expect(button(screen, '更多操作')).toHaveCount(0)
  await button(screen, '添加模板').click()
  await app.expectToast('您还没有操作权限，请联系领衔医生')
})
