import type { Locator } from '@playwright/test'
import { adverseEventsIn } from '../sandbox/seed/adverseEvents'
import { CONSULTATION, consultationsIn } from '../sandbox/seed/consultations'
import { inquiriesIn, INQUIRY } from '../sandbox/seed/inquiries'
import { MEETING, meetingsIn } from '../sandbox/seed/meetings'
import { PATIENT } from '../sandbox/seed/patients'
import { prescriptionsIn } from '../sandbox/seed/prescriptions'
import { memberId, memberOf, TEAM, teamsIn } from '../sandbox/seed/teams'
import { found } from '../sandbox/serve'
import type { World } from '../sandbox/world'
import type { App } from './support/app'
import { answer, tap } from './support/buttons'
import { field } from './support/fields'
import { chooseFiles } from './support/files'
import { expect, test } from './support/journey'
import { secondPhone } from './support/phones'
import { sign } from './support/signing'

interface Case {
  record: string
  address: string
  /** What each phone changes. */
  changes: [(screen: Locator) => Promise<unknown>, (screen: Locator) => Promise<unknown>]
  save?: string
  /** What shows that the server has it, if no toast says so. */
  arrives?: (phone: App) => Promise<unknown>
  stored: (world: World) => unknown
  /** What the record holds once both have saved. */
  both: Record<string, unknown>
}

const choose = async (screen: Locator, row: string, option: string) => {
  await tap(screen, new RegExp(`^${row}`))
  await screen.getByRole('dialog').getByText(option, { exact: true }).click()
}

const CASES: Case[] = [
  {
    record: '不良事件',
    address: `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`,
    changes: [
      (screen) => choose(screen, 'CTCAE等级', '4级'),
      (screen) => choose(screen, '不良事件转归', '持续'),
    ],
    save: '提交',
    stored: (world) => found(adverseEventsIn(world), 'ae-lung-vomiting'),
    both: { ctcaeLevel: 'Four', aeOutcome: 'Ongoing' },
  },
  {
    record: 'MDT会诊报告',
    address: `/pages/order/diagnosticReport?tradeId=${CONSULTATION.opinions}&fillInType=ReportToBeFilled&currentIsTeamAdmin=1`,
    changes: [
      (screen) => screen.getByLabel('当前诊断').fill('右肺腺癌，骨转移'),
      (screen) => screen.getByLabel('会诊诊断总结').fill('寡进展'),
    ],
    stored: (world) => found(consultationsIn(world), CONSULTATION.opinions).report,
    both: { diagnosis: '右肺腺癌，骨转移', consultationDiagnosis: '寡进展' },
  },
  {
    record: '门诊病历',
    address: `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`,
    changes: [
      (screen) => field(screen, '过敏史').fill('青霉素过敏'),
      (screen) => field(screen, '治疗意见').fill('停用洛哌丁胺'),
    ],
    save: '无需开处方，直接结束问诊',
    arrives: (phone) => phone.expectRoute('pages/signView'),
    stored: (world) => found(inquiriesIn(world), INQUIRY.refused).advice,
    both: { allergicHistory: '青霉素过敏', dispose: '停用洛哌丁胺' },
  },
  {
    record: '会议',
    address: `/pages/medical/medical-initiate?id=${MEETING.planned}`,
    changes: [
      (screen) => tap(screen, '移除苏婉清'),
      (screen) => screen.getByLabel('会议备注').fill('请带影像资料'),
    ],
    save: '提交',
    stored: (world) => {
      const { members, remark } = found(meetingsIn(world), MEETING.planned)
      return {
        remark,
        hasMember: members.some(({ userId, status }) => userId === 'member' && status !== 'Remove'),
      }
    },
    both: { remark: '请带影像资料', hasMember: false },
  },
  {
    record: '成员权限',
    address: `/pages/team/team-user-permission?teamId=${TEAM.main}&teamUserId=${memberId('member', TEAM.main)}&source=member`,
    changes: [
      (screen) => screen.getByRole('switch', { name: '回复患者' }).click(),
      (screen) => screen.getByRole('switch', { name: '快捷回复' }).click(),
    ],
    stored: (world) => memberOf(world, TEAM.main, 'member'),
    both: { permissions: ['InvitePatient', 'CustomReply'] },
  },
  {
    record: '团队欢迎语',
    address: `/pages/team/welcome?teamId=${TEAM.main}`,
    changes: [
      (screen) => screen.getByLabel('欢迎语').fill('您好，欢迎加入'),
      (screen) => chooseFiles(screen.page(), () => tap(screen, '上传图片')),
    ],
    stored: (world) => found(teamsIn(world), TEAM.main).welcomeConfigObj,
    both: { message: '您好，欢迎加入', pictureUrls: [expect.any(String)] },
  },
]

test.describe('two phones at one record keep each other’s changes', () => {
  for (const { record, address, changes, save = '保存', arrives, stored, both } of CASES)
    test(record, async ({ app, browser, sandbox }) => {
      const other = await secondPhone(browser, sandbox)
      const phones = [other, app]
      for (const phone of phones) await phone.open(address)
      for (const [at, phone] of phones.entries()) {
        await changes[at]?.(phone.screen)
        await tap(phone.screen, save)
        await (arrives ? arrives(phone) : phone.expectToast('成功'))
      }
      expect(stored(sandbox.world)).toMatchObject(both)
    })
})

test('whoever changes what a colleague has just changed is asked', async ({ app, page, screen, sandbox }) => {
  const event = found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')
  await app.open(`/pages/patient/add-ae?patientId=${PATIENT.lung}&id=${event.id}&editType=edit`)
  await choose(screen, 'CTCAE等级', '5级')
  event.ctcaeLevel = 'Four'
  await tap(screen, '提交')
  await expect(page.getByRole('dialog').last()).toContainText('CTCAE等级刚刚在别处被改过')
  await answer(app, '暂不保存')
  expect(event.ctcaeLevel).toBe('Four')
  await tap(screen, '提交')
  await answer(app, '换成我的')
  await app.expectToast('修改成功')
  expect(found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting').ctcaeLevel).toBe('Five')
})

test('what was typed before the app ended goes over what a colleague has saved since', async ({
  app,
  screen,
  sandbox,
}) => {
  const address = `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`
  await app.open(address)
  await choose(screen, '不良事件转归', '持续')
  await expect.poll(() => app.stored('form-ae-ae-lung-vomiting')).toBeTruthy()
  await app.restart()
  found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting').ctcaeLevel = 'Four'
  await app.visit(address)
  await app.expectToast(/已恢复\d+月\d+日未保存的内容/)
  await expect(screen.getByText('4级')).toBeVisible()
  await tap(screen, '提交')
  await app.expectToast('修改成功')
  expect(found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')).toMatchObject({
    ctcaeLevel: 'Four',
    aeOutcome: 'Ongoing',
  })
})

test('a prescription begun before the app ended keeps the dose that was corrected since', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const written = () => prescriptionsIn(sandbox.world).findLast(({ tradeId }) => tradeId === INQUIRY.refused)
  const orderLink = `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&tradeId=${INQUIRY.refused}`
  const other = await secondPhone(browser, sandbox)
  await app.open(orderLink)
  await field(screen, '用药天数').fill('6')
  await expect.poll(() => app.stored(`form-prescription-${INQUIRY.refused}`)).toBeTruthy()
  await app.restart()

  async function setDose(dose: string) {
    await other.open(orderLink)
    await field(other.screen, '单次剂量').fill(dose)
    await tap(other.screen, /重新提交|完成/)
    await other.expectRoute('pages/signView')
  }
  await setDose('1')
  await app.visit('/pages/inquiry/add-prescription?prescriptionId=prescription-refused')
  await app.expectToast(/已恢复\d+月\d+日未保存的内容/)
  await expect(field(screen, '单次剂量')).toHaveValue('1')
  await expect(field(screen, '用药天数')).toHaveValue('6')

  await setDose('2')
  await tap(screen, '完成')
  await expect(page.getByRole('dialog').last()).toContainText('每次2粒，每日三次，6天，共3盒')
  await answer(app, '确定保存')
  await app.expectRoute('pages/signView')
  expect(written()?.items).toMatchObject([{ drugSingleDose: 2, useDays: 6, drugQuantity: 3 }])
})

test('a prescription signed on another phone has nothing left to save', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const address = `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&tradeId=${INQUIRY.refused}`
  const other = await secondPhone(browser, sandbox)
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await app.visit(address)
  await field(screen, '用药天数').fill('6')
  await other.open(address)
  await tap(other.screen, '重新提交')
  await sign(other)
  await expect.poll(() => prescriptionsIn(sandbox.world).at(-1)?.status).toBe('Submit')
  await tap(screen, '重新提交')
  await app.expectToast('不能再修改')
  await expect(screen.getByRole('button', { name: /提交|完成/ })).toHaveCount(0)
  await app.back()
  await app.expectRoute('pages/order/personal-detail')
  expect(sandbox.received('/prescription/init')).toHaveLength(1)
})
