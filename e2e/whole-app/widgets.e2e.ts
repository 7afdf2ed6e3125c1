import { PATIENT, teamPatientsIn } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { transfersIn } from '../../sandbox/seed/transfers'
import { removeRows } from '../../sandbox/world'
import { answer, button } from '../support/buttons'
import { expect, test } from '../support/journey'

test('the team filter brings the rights of the picked team with it', async ({ app, screen, sandbox }) => {
  async function issuePlans() {
    await button(screen, /批量\s*管理/).click()
    await button(screen.getByRole('dialog'), '管理计划').click()
  }
  await app.open('/pages/patient/list')
  await expect(screen.getByRole('article').first()).toBeVisible()
  await issuePlans()
  await app.expectRoute('pages/patient/warning/patients')
  await app.back()

  await button(screen, '肿瘤全程管理组(默认)').click()
  await screen.getByRole('option', { name: '胸外科术后管理组' }).click()
  const managed = teamPatientsIn(sandbox.world).filter(
    (row) => row.teamId === TEAM.joined && row.status === 'Bind',
  )
  await expect(screen.getByRole('article')).toHaveCount(managed.length)
  await button(screen, '胸外科术后管理组').click()
  const ticked = screen.getByRole('option', { selected: true })
  await expect(ticked).toContainText('胸外科术后管理组')
  await ticked.click()

  await issuePlans()
  await app.expectToast('您还没有操作权限，请联系领衔医生！')
  await app.expectRoute('pages/patient/list')
})

test('the badge counts unread messages, and the dot shows waiting check-ins', async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  removeRows(transfersIn(world), () => true)
  removeRows(teamPatientsIn(world), (row) => row.status === 'Init' && row.patientId !== PATIENT.waiting)
  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })
  const tabs = screen.getByRole('navigation', { name: '主导航' })
  const dot = button(tabs, /^患者/).getByRole('img', { name: '有新内容' })
  const unread = async () => Number(/\d+/.exec(await button(tabs, /^消息/).innerText())?.[0])

  await app.open('/pages/message/index', { storage: { 'search_list_step1-guide': 'true' } })
  await expect.poll(unread).toBeGreaterThan(2)
  const before = await unread()
  await screen.getByRole('listitem').filter({ hasText: '彩超做好了' }).click()
  await expect(screen.getByRole('log')).toContainText('彩超做好了')
  await app.back()
  await expect.poll(unread).toBe(before - 2)

  await expect(dot).toBeVisible()
  await button(tabs, /^患者/).click()
  await app.expectRoute('pages/patient/list')
  await button(screen, /患者报到/).click()
  await screen.getByRole('checkbox', { name: '金樱子' }).click()
  await button(screen, '拒绝').click()
  await answer(app, '确定')
  await expect(screen.getByRole('article')).toHaveCount(0)
  await app.back()
  await app.expectRoute('pages/patient/list')
  await expect(dot).toBeHidden()
})

test('the skipped guide stays away; the help button is dragged left and opens the feedback', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home', { storage: { 'quick-home-guide': undefined } })
  await button(screen, '跳过').click()
  await app.restart()
  // After the guide was skipped, the home page asks for the next popup: the earnings.
  await expect.poll(() => sandbox.received('/tradeProject/popup')).not.toEqual([])
  await button(screen.getByRole('navigation', { name: '快捷入口' }), '管理计划').click()

  const help = button(screen, 'Help')
  await help.hover()
  await page.mouse.down()
  await page.mouse.move(140, 300, { steps: 4 })
  await page.mouse.up()
  await expect.poll(async () => (await help.boundingBox())?.x).toBeLessThan(30)
  await app.expectRoute('pages/management-plan/list')
  await help.click()
  await app.expectRoute('pages/user/feedback')
})
