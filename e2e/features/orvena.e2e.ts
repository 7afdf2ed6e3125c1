import { orvenaTemplatesIn } from '../../sandbox/seed/orvena'
import { reportSheet } from '../../sandbox/seed/pictures'
import { membersIn, newTeam, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { setHidden } from '../support/app'
import { answer, button } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { swipe } from '../support/swipe'

const HOME = '/pages/user/orvena/index'

test('a recorded answer is corrected, enabled for all teams but one, and suggested in a chat @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const [question, words] = ['晚上睡不着怎么办', '睡前少看手机，必要时来门诊开药。']
  await app.open(HOME)
  await button(screen, '添加模板').click()
  await page.getByText('新建自定义模板').click()
  await screen.getByLabel('问题描述').fill(question)
  await screen.getByRole('radio', { name: '语音' }).click()
  await screen.getByRole('button', { name: '按住后说话' }).hover()
  await page.mouse.down()
  await expect(screen.getByText(/^[2-9]"/)).toBeVisible({ timeout: 10_000 })
  sandbox.control('failNext', { path: '/oss' })
  await page.mouse.up()
  await expect(button(screen, '重新上传')).toBeVisible()
  await app.back()
  await button(screen, '重新上传').click()
  await expect(screen.getByText('请按时服药')).toBeVisible()
  await button(screen, '修改转译文字').click()
  await screen.getByRole('textbox', { name: '转译文字' }).fill(words)
  await button(screen, '确定').click()
  await button(screen, '保存并返回').click()

  await screen.getByRole('heading', { name: question }).click()
  await app.expectRoute('pages/user/orvena/template/detail')
  await button(screen, '启用').click()
  await button(screen, '下一步').click()
  await app.expectToast('请选择团队')
  await screen.getByRole('checkbox', { name: '全选' }).click()
  await screen.getByRole('checkbox', { name: '消化道肿瘤管理组' }).click()
  await button(screen, '下一步').click()
  await button(screen, '确定').click()
  await app.expectRoute('pages/user/orvena/template/detail')
  await expect(screen.getByText('使用中').first()).toBeVisible()
  expect(sandbox.received('/orvenaReplyTemplateTeam/add')).toMatchObject([
    { model: { isValid: 'Enable', allTeam: true, teamIdList: [TEAM.digestive] } },
  ])
  expect(app.tracked('doctor_edit_speech_to_text')).toHaveLength(1)

  const log = await openChat(app, sandbox)
  sandbox.control('patientWrites', { text: '医生，晚上睡不着怎么办？' })
  await expect(log.getByText(words)).toBeVisible()
  await button(log, '确认发送').last().click()
  await app.expectToast('发送成功')
  await app.open(HOME)
  await expect(screen.getByRole('article').first()).toContainText('已使用1次')
})

test('a template needs a question before it can be enabled for teams', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(HOME)
  const row = screen.getByRole('article').filter({ hasText: '请设置问题描述' })
  await swipe(row, '启用')
  await button(screen, '确定').click()
  await app.expectToast('请设置问题描述')
  await screen.getByPlaceholder('请设置...').fill(' 漏服了怎么办 ')
  await setHidden(page, true)
  await setHidden(page, false)
  await expect.poll(() => sandbox.received('/orvenaReplyTemplate/list')).toHaveLength(2)
  await button(screen, '确定').click()
  await app.expectRoute('pages/user/orvena/team')
  await app.back()
  await expect(screen.getByRole('heading', { name: '漏服了怎么办' })).toBeVisible()
})

test('the Orvena page offers to create a team or a first template where there is none', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(HOME, { as: 'member' })
  await button(screen, '立即创建').click()
  await app.expectRoute('pages/team/add')

  await app.open(HOME)
  await screen.getByPlaceholder('搜索关键词').fill('没有这个')
  await expect(screen.getByText('暂无数据')).toBeVisible()

  orvenaTemplatesIn(sandbox.world).length = 0
  await app.open(HOME)
  await button(screen, '新建').click()
  await screen.getByLabel('问题描述').fill('能喝咖啡吗')
  await screen.getByRole('textbox', { name: '内容' }).fill('少量可以。')
  await button(screen, '保存并继续添加').click()
  await expect(screen.getByLabel('问题描述')).toHaveValue('')
  await app.back()
  await expect(screen.getByRole('article')).toHaveCount(1)
})

test('a code in the picture of an answer is found as it opens', async ({ app, screen, sandbox }) => {
  const picture = reportSheet(sandbox.world, '皮肤护理', [], [`${sandbox.url}/sandbox/reading`])
  requireRow(orvenaTemplatesIn(sandbox.world), 'orvena-1').extData = { pictureUrl: [picture] }
  await app.open(HOME)
  await screen.getByRole('article').first().getByRole('listitem').getByRole('button').click()
  await expect(button(screen.getByRole('dialog', { name: '图片预览' }), '二维码')).toBeVisible()
})

test('changing the teams keeps those in use on a page that was never shown', async ({
  app,
  screen,
  sandbox,
}) => {
  const [lead] = membersIn(sandbox.world)
  for (let index = 1; lead && index <= 120; index++) {
    teamsIn(sandbox.world).push(newTeam(`extra-${index}`, `第${index}组`))
    membersIn(sandbox.world).push({ ...lead, id: `lead-${index}`, teamId: `extra-${index}` })
  }
  orvenaTemplatesIn(sandbox.world)[0]?.uses.push({ teamId: 'extra-120', selected: true, count: 0 })

  await app.open('/pages/user/orvena/team?id=orvena-1&type=detail')
  await screen.getByRole('checkbox', { name: '乳腺肿瘤随访组' }).click()
  await button(screen, '确定').click()
  await app.expectToast('保存成功')
  expect(sandbox.received('/orvenaReplyTemplateTeam/add')).toMatchObject([
    { model: { allTeam: false, teamIdList: [TEAM.main, TEAM.paid, 'extra-120'] } },
  ])
})

test('an older suggestion does not undo what its template has been corrected to since', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const template = requireRow(orvenaTemplatesIn(sandbox.world), 'orvena-7')
  sandbox.control('patientWrites', { text: '输液港多久维护一次？' })
  await button(log, '重新编辑').last().click()
  const panel = screen.getByRole('dialog')
  await panel.getByRole('textbox').fill('每四周冲管一次，请提前预约。')
  template.content = '每四周冲管一次，三向瓣膜式每八周一次。'

  await button(panel, '发送并修改模板').click()
  await expect(page.getByRole('dialog').last()).toContainText('三向瓣膜式每八周一次')
  await answer(app, '暂不保存')
  expect(sandbox.received('/orvenaReplyTemplate/send')).toEqual([])
  await button(panel, '直接发送').click()
  await expect(log.getByRole('article').last()).toContainText('请提前预约')
  expect(template.content).toBe('每四周冲管一次，三向瓣膜式每八周一次。')
})
