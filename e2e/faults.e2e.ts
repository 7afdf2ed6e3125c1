import { INQUIRY } from '../sandbox/seed/inquiries'
import { PATIENT } from '../sandbox/seed/patients'
import type { App } from './support/app'
import { button, tap } from './support/buttons'
import { expect, test } from './support/journey'

/** The page shows the text, and has scrolled to the one part of the form that it is about. */
async function expectFault({ screen, expectToast }: App, text: string, part: string | RegExp) {
  await expectToast(text)
  const marked = screen.locator('[data-fault]')
  await expect(marked).toHaveText(part)
  await expect(marked).toBeInViewport()
  await expect(marked.and(screen.locator(':focus')).or(marked.locator(':focus'))).toBeVisible()
}

test('a prescription names the drug that lacks a frequency', async ({ app, screen }) => {
  await app.open(
    `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&prescriptionId=prescription-refused`,
  )
  await tap(screen, '添加药品')
  await tap(screen, '添加丁酸氢化可的松乳膏')
  await tap(screen, '关闭')
  await tap(screen, '重新提交')
  await expectFault(app, '请先选择用药频率', /用药频率/)
  await expect(screen.getByRole('group', { name: '药品2' }).locator('[data-fault]')).toBeVisible()
})

test('an outpatient record goes to its first empty part', async ({ app, screen }) => {
  await app.open(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.ready}`)
  await button(screen, '开处方').click()
  await expectFault(app, '请输入现病史', /现病史/)
})
