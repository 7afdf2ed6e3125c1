import type { Locator } from '@playwright/test'
import type { Path } from '@/common/server/endpoints'
import { adverseEventsIn } from '../../sandbox/seed/adverseEvents'
import { meetingsIn } from '../../sandbox/seed/meetings'
import { allMessages } from '../../sandbox/seed/messages'
import { orvenaTemplatesIn } from '../../sandbox/seed/orvena'
import { PATIENT } from '../../sandbox/seed/patients'
import { recordsIn } from '../../sandbox/seed/records'
import { TEAM } from '../../sandbox/seed/teams'
import type { World } from '../../sandbox/world'
import type { App, Start } from '../support/app'
import { answer, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { loseReply } from '../support/network'
import { secondPhone } from '../support/phones'
import { pickDay } from '../support/wheels'

interface Case extends Start {
  what: string
  path: Path
  /** The list in which the app looks up whether the record exists. Messages can't be looked up. */
  list?: Path
  /** Opens the form, fills in a name and a detail, and sends them. */
  send: (app: App, thing: string, detail: string) => Promise<unknown>
  /** The records with these names that the server has. */
  stored: (world: World, things: string[]) => string[]
}

const GRADES: Partial<Record<string, string>> = { One: '1', Two: '2', Three: '3' }

const CASES: Case[] = [
  {
    what: 'a message to several',
    path: '/im-message/batch-send',
    async send(app, thing, detail) {
      await app.visit('/pages/patient/message/batch?type=Text')
      await app.screen.getByRole('textbox').fill(`${thing}${detail}`)
      await tap(app.screen, /发送给谁/)
      // A message without a reply comes back with its receivers, so the team is chosen already.
      const team = app.screen.getByRole('dialog').getByText('肿瘤全程管理组')
      const receiver = app.screen.getByRole('article').getByRole('checkbox').first()
      await expect(team.or(receiver).first()).toBeVisible()
      if (await team.isVisible()) await team.click()
      await receiver.check()
      await tap(app.screen, '确认')
      await tap(app.screen, '发送')
      await answer(app, '发送')
    },
    stored: (world, things) =>
      allMessages(world).flatMap(({ content = '' }) =>
        things.some((thing) => content.startsWith(thing)) ? content : [],
      ),
  },
  {
    what: 'an adverse event',
    path: '/aeRecord/create',
    list: '/aeRecord/page',
    async send(app, aeName, ctcaeLevel) {
      const about = `patientId=${PATIENT.lung}&teamId=${TEAM.main}&startDate=2026-01-05`
      await app.visit(`/pages/patient/add-ae?${about}&aeName=${aeName}&ctcaeLevel=${ctcaeLevel}`)
      for (const group of ['是否SAE', '是否与药物相关'])
        await tap(app.screen.getByRole('group', { name: group }), '否')
      await tap(app.screen, '提交')
    },
    stored: (world, things) =>
      adverseEventsIn(world).flatMap(({ aeName = '', startDate, ctcaeLevel }) =>
        things.includes(aeName) && startDate === '2026-01-05' ? aeName + GRADES[ctcaeLevel ?? ''] : [],
      ),
  },
  {
    what: 'a suggested answer',
    path: '/orvenaReplyTemplate/add',
    list: '/orvenaReplyTemplate/list',
    async send(app, question, text) {
      await app.visit('/pages/user/orvena/template/index')
      await app.screen.getByLabel('问题描述').fill(question)
      await app.screen.getByRole('textbox', { name: '内容' }).fill(text)
      await tap(app.screen, '保存并返回')
    },
    stored: (world, things) =>
      orvenaTemplatesIn(world).flatMap(({ title = '', content = '' }) =>
        things.includes(title) ? title + content : [],
      ),
  },
  {
    what: 'a meeting',
    path: '/discuss-meeting/add',
    list: '/discuss-meeting/page',
    async send(app, topic, remark) {
      await app.visit('/pages/medical/medical-initiate')
      await app.screen.getByLabel('会议主题').fill(topic)
      await app.screen.getByLabel('会议备注').fill(remark)
      await tap(app.screen, '提交')
    },
    stored: (world, things) =>
      meetingsIn(world).flatMap(({ meetingTopic = '', remark = '' }) =>
        things.includes(meetingTopic) ? meetingTopic + remark : [],
      ),
  },
]

for (const { what, path, list, send, stored, ...start } of CASES)
  test(`${what} whose reply was lost is not sent twice, nor does it stop the next one`, async ({
    app,
    page,
    sandbox,
  }) => {
    test.slow()
    const [first, other] = ['口干', '便秘']
    const now = () => stored(sandbox.world, [first, other]).sort()
    await page.clock.setSystemTime(new Date(2099, 0, 5, 10))
    await app.open('/pages/contact', start)
    // The app's first look-up fails, too.
    await loseReply(page, path, () => list && sandbox.control('failNext', { path: list }))
    await send(app, first, '1')
    await app.expectToast('可能已提交成功')
    expect(now()).toEqual([`${first}1`])

    await app.restart()
    await send(app, other, '1')
    await expect.poll(now).toEqual([`${other}1`, `${first}1`].sort())
    await app.restart()
    await send(app, first, '1')
    if (list) await app.expectToast('成功')
    else {
      await expect(page.getByRole('dialog')).toContainText(/\d\d:\d\d发给.*的群发可能已经送达/)
      await answer(app, '暂不发送')
    }
    expect(now()).toHaveLength(2)
    await app.restart()
    await send(app, first, '2')
    await expect.poll(now).toEqual([`${other}1`, ...(list ? [] : [`${first}1`]), `${first}2`].sort())
  })

test('a meeting that was cancelled since is not taken for the new one', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const states = () =>
    meetingsIn(sandbox.world).flatMap(({ meetingTopic, meetingState }) =>
      meetingTopic === '胃癌讨论' ? meetingState : [],
    )
  await page.clock.setSystemTime(new Date(2099, 0, 5, 10))
  await app.open('/pages/medical/medical-initiate')
  await screen.getByLabel('会议主题').fill('胃癌讨论')
  await loseReply(page, '/discuss-meeting/add', () =>
    sandbox.control('failNext', { path: '/discuss-meeting/page' }),
  )
  await tap(screen, '提交')
  await app.expectToast('可能已提交成功')
  for (const meeting of meetingsIn(sandbox.world))
    if (meeting.meetingTopic === '胃癌讨论') meeting.meetingState = 'Canceled'
  await app.restart()
  await tap(screen, /发起会议可能未提交/)
  await expect(screen.getByLabel('会议主题')).toHaveValue('胃癌讨论')
  await tap(screen, '提交')
  await app.expectToast('操作成功')
  expect(states().sort()).toEqual(['Canceled', 'NotStarted'])
})

const AE = `/pages/patient/add-ae?patientId=${PATIENT.lung}&teamId=${TEAM.main}&startDate=2026-01-05`

test('an event whose reply was lost may get another first day in the open form, and is there once', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`${AE}&aeName=乏力&ctcaeLevel=2`)
  for (const group of ['是否SAE', '是否与药物相关'])
    await tap(screen.getByRole('group', { name: group }), '否')
  await loseReply(page, '/aeRecord/create', () => sandbox.control('failNext', { path: '/aeRecord/page' }))
  await tap(screen, '提交')
  await app.expectToast('可能已提交成功')
  await tap(screen, /^开始日期/)
  await pickDay(screen, '2026-01-06')
  await tap(screen, '提交')
  await app.expectToast('保存成功')
  const stored = adverseEventsIn(sandbox.world).filter(({ startDate }) => startDate?.startsWith('2026-01-0'))
  expect(stored.map(({ startDate }) => startDate?.slice(0, 10))).toEqual(['2026-01-06'])
})

for (const [choice, grades, chosen] of [
  ['合并到已有的那条', ['Three'], '换成我的'],
  ['另存一条', ['Three', 'Two']],
  ['取消', ['Two']],
] as const)
  test(`an event that a colleague has recorded meanwhile is shown beside one's own: ${choice}`, async ({
    app,
    browser,
    page,
    sandbox,
  }) => {
    const stored = () =>
      adverseEventsIn(sandbox.world)
        .flatMap(({ aeName, ctcaeLevel }) => (aeName === '口干' ? ctcaeLevel : []))
        .sort()
    const theirs = () => adverseEventsIn(sandbox.world).find(({ aeName }) => aeName === '口干')
    const record = async ({ screen, visit }: App, grade: number, isRelated: string) => {
      await visit(`${AE}&aeName=口干&ctcaeLevel=${grade}`)
      await tap(screen.getByRole('group', { name: '是否SAE' }), '否')
      await tap(screen.getByRole('group', { name: '是否与药物相关' }), isRelated)
    }
    await app.open('/pages/contact')
    await record(app, 3, '否')
    const other = await secondPhone(browser, sandbox)
    await other.open('/pages/contact', { as: 'member' })
    await record(other, 2, '否')
    await tap(other.screen, '提交')
    await other.expectToast('保存成功')

    await tap(app.screen, '提交')
    const question = page.getByRole('dialog')
    await expect(question).toContainText(/口干 2级，苏婉清[^]*口干 3级/)
    await answer(app, choice)
    if (chosen) {
      await expect(question).toContainText('CTCAE等级刚刚在别处被改过')
      // The colleague changes the event again while the question is open.
      Object.assign(theirs() ?? {}, { aeOutcome: 'Ongoing' })
      await answer(app, chosen)
    }
    if (choice === '取消') await expect(app.screen.getByText('口干')).toBeVisible()
    else await app.expectToast('保存成功')
    expect(stored()).toEqual([...grades].sort())
    if (chosen) expect(theirs()?.aeOutcome).toBe('Ongoing')
  })

/** Fills in the death of a patient, up to the tap on "确定". */
async function enterDeath({ screen, open }: App, label: string, text: string) {
  const storage = {
    'QM-not-remind-time': JSON.stringify({ [PATIENT.stomach]: Date.now() }),
    isShowTip: 'true',
  } as const
  await open(`/pages/patient/detail?patientId=${PATIENT.stomach}&teamId=${TEAM.main}&source=patientList`, {
    storage,
  })
  await screen.getByRole('tab', { name: '生存状态' }).click()
  await tap(screen, '添加生存状态记录')
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByRole('button', { name: '随访日期' }).click()
  await tapLast(screen, '完成')
  await choose(screen, label, text)
}

async function choose(screen: Locator, label: string, text: string) {
  await screen.getByRole('button', { name: label }).click()
  await screen.getByRole('option', { name: text }).click()
}

const deathsIn = (world: World) =>
  recordsIn(world).filter(
    ({ patientId, patientMedicalType }) =>
      patientId === PATIENT.stomach && patientMedicalType === 'DeathCertificate',
  )

test('a death that a colleague has just recorded too can be merged into one record', async ({
  app,
  browser,
  page,
  sandbox,
}) => {
  await enterDeath(app, '获知渠道', '短信')
  const other = await secondPhone(browser, sandbox)
  await enterDeath(other, '信息提供人', '女儿')
  await tap(other.screen, '确定')
  await other.expectToast('添加成功')

  await tap(app.screen, '确定')
  await expect(page.getByRole('dialog').last()).toContainText(/已死亡，林知远/)
  await answer(app, '合并到已有的那条')
  await app.expectToast('添加成功')
  expect(deathsIn(sandbox.world)).toHaveLength(1)
  expect(deathsIn(sandbox.world)[0]?.parseResult).toMatch(/女儿[^]*短信/)
})
