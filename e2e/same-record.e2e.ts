import type { Locator } from '@playwright/test'
import { adverseEventsIn } from '../sandbox/seed/adverseEvents'
import { CONSULTATION, consultationsIn } from '../sandbox/seed/consultations'
import { PATIENT } from '../sandbox/seed/patients'
import { found } from '../sandbox/serve'
import type { World } from '../sandbox/world'
import { answer, tap } from './support/buttons'
import { expect, test } from './support/journey'
import { secondPhone } from './support/phones'

interface Case {
  record: string
  address: string
  /** What each phone changes. */
  changes: [(screen: Locator) => Promise<unknown>, (screen: Locator) => Promise<unknown>]
  save?: string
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
]

test.describe('two phones at one record keep each other’s changes', () => {
  for (const { record, address, changes, save = '保存', stored, both } of CASES)
    test(record, async ({ app, browser, sandbox }) => {
      const other = await secondPhone(browser, sandbox)
      const phones = [other, app]
      for (const phone of phones) await phone.open(address)
      for (const [at, phone] of phones.entries()) {
        await changes[at]?.(phone.screen)
        await tap(phone.screen, save)
        await phone.expectToast('成功')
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
