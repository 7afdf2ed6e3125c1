import { allMessages } from '../sandbox/seed/messages'
import { patientsIn, teamPatientsIn } from '../sandbox/seed/patients'
import { TEAM } from '../sandbox/seed/teams'
import type { Sandbox } from '../sandbox/server'
import type { App } from './support/app'
import { expect, test } from './support/journey'

const button = (app: App, name: string | RegExp) => app.screen.getByRole('button', { name, exact: true })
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

async function openKind(app: App, name: string) {
  await app.open('/pages/patient/message/new_batch')
  await button(app, new RegExp(`^${name}`)).click()
}

async function openPicker(app: App) {
  await button(app, /发送给谁/).click()
  await app.screen.getByRole('dialog').getByText('肿瘤全程管理组').click()
  await expect(patientBoxes(app).first()).toBeVisible()
}

test('“all but two” of a filtered list get the text, once each', async ({ app, screen, sandbox }) => {
  await openKind(app, '图文')
  await button(app, '发送').click()
  await app.expectToast('请输入发送内容')
  await screen.getByRole('textbox').fill('请按时复查')
  await button(app, '发送').click()
  await app.expectToast('请选择患者')

  await openPicker(app)
  await screen.getByRole('searchbox').fill('肺癌')
  await screen.getByRole('searchbox').press('Enter')
  const lung = managedBy(sandbox, TEAM.main).filter(({ disease }) => disease?.includes('肺癌'))
  await expect(patientBoxes(app)).toHaveCount(lung.length)
  await screen.getByRole('checkbox', { name: '全选' }).click()
  for (const { name } of lung.slice(0, 2))
    await screen.getByRole('article', { name, exact: true }).getByRole('checkbox').click()
  await button(app, '确认').click()
  await expect(screen.getByText(`共${lung.length - 2}人`)).toBeAttached()

  // The picker comes back with the same filter and the same two unticked.
  await button(app, /发送给谁/).click()
  await expect(screen.getByRole('searchbox')).toHaveValue('肺癌')
  await expect(screen.getByRole('article').getByRole('checkbox', { checked: false })).toHaveCount(2)
  await button(app, '确认').click()
  await expect(screen.getByText(`共${lung.length - 2}人`)).toBeAttached()

  await button(app, '发送').dblclick()
  await app.expectToast('发送成功')
  await app.expectRoute('pages/patient/message/new_batch')
  expect(receivers(sandbox, '请按时复查')).toEqual(
    lung
      .slice(2)
      .map(({ id }) => id)
      .sort(),
  )
})

test('chosen scales go to the ticked patient alone', async ({ app, screen, sandbox }) => {
  await openKind(app, '量表')
  await button(app, '选择量表').click()
  await screen.getByText('公共量表').click()
  await screen.getByRole('checkbox').first().click()
  await button(app, '确认选择').click()
  await expect(screen.getByText('已选量表：')).toBeVisible()
  const title = (await screen.getByRole('listitem').innerText()).trim()
  const before = receivers(sandbox, title)
  await openPicker(app)
  await patientBoxes(app).first().click()
  await button(app, '确认').click()
  await expect(screen.getByText('共1人')).toBeVisible()
  await button(app, '发送').click()

  await app.expectRoute('pages/patient/message/new_batch')
  expect(receivers(sandbox, title)).toHaveLength(before.length + 1)
  const [sent] = sandbox.received('/im-message/batch-send')
  expect(sent).toMatchObject({ msgType: 'CommonScale', isCheckAll: false, messageContent: {} })
  expect(sent).not.toHaveProperty('query')
  expect(await app.stored('scale_mass')).toBeUndefined()
})

test('a template asks before it replaces the text', async ({ app, screen, page }) => {
  await openKind(app, '图文')
  await screen.getByRole('textbox').fill('下周停诊')
  await button(app, '选择模板').click()
  await app.expectRoute('pages/reply-template/list')
  await screen.getByRole('main').getByRole('button').first().click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.getByRole('dialog', { name: '确定覆盖当前内容？' }).getByRole('button', { name: '确定' }).click()
  await expect(screen.getByRole('textbox')).not.toHaveValue(/^(下周停诊)?$/)
})

test('a draft survives leaving until it is discarded', async ({ app, screen }) => {
  await openKind(app, '图文')
  await screen.getByRole('textbox').fill('下周停诊')
  await app.back()
  await button(app, '保存').click()
  await button(app, /^图文/).click()
  await expect(screen.getByRole('textbox')).toHaveValue('下周停诊')
  await button(app, '返回').click()
  await button(app, '不保存').click()
  await button(app, /^图文/).click()
  await expect(screen.getByRole('textbox')).toHaveValue('')
})

test('an announcement goes once on a double tap, to the ticked teams', async ({ app, screen, sandbox }) => {
  await openKind(app, '公告')
  await screen.getByRole('textbox').fill('元旦门诊照常')
  await expect(screen.getByRole('checkbox', { name: /\(默认\)/ })).toBeChecked()
  await screen.getByRole('checkbox', { name: '全选' }).click()
  await button(app, '发送').click()
  await app.expectToast('请选择管理团队')
  await screen.getByRole('checkbox', { name: /\(默认\)/ }).click()
  await button(app, '发送').dblclick({ delay: 80 })

  await app.expectToast('发送成功')
  await expect(button(app, '发送')).toBeEnabled()
  expect(receivers(sandbox, '元旦门诊照常')).toEqual(
    managedBy(sandbox, TEAM.main)
      .map(({ id }) => id)
      .sort(),
  )
})
