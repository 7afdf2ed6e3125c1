import type { Page } from '@playwright/test'
import { PATIENT } from '../sandbox/seed/patients'
import { recordsIn } from '../sandbox/seed/records'
import { TEAM } from '../sandbox/seed/teams'
import type { Sandbox } from '../sandbox/server'

/** Switches from the chart to the lab sheets. Gives the time until the frame after the first sheet is drawn. */
const DRAW_SHEETS = `new Promise((resolve) => {
  const screen = document.querySelector('[data-top]')
  const tab = [...screen.querySelectorAll('[role=tab]')].find(({ textContent }) => textContent.trim() === '详细')
  const started = performance.now()
  const observer = new MutationObserver(() => {
    if (!screen.querySelector('.record-box')) return
    observer.disconnect()
    requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - started)))
  })
  observer.observe(screen, { childList: true, subtree: true })
  tab.click()
})`

/** The time to show a patient's lab sheets, if there are that many. */
export async function labSheets(page: Page, { world }: Sandbox, count: number) {
  const sheet = recordsIn(world).find(
    ({ patientId, parseTemplateName }) => patientId === PATIENT.lung && parseTemplateName === '血常规',
  )
  await page.route('**/patient/medical-record/list', (route) => {
    const list = Array.from({ length: count }, (_, index) => ({ ...sheet, id: `sheet-${index}` }))
    return route.fulfill({ json: { success: true, code: 0, list, page: 1, total: count } })
  })
  await page.evaluate(
    `location.hash = '/pages/patient/detail?patientId=${PATIENT.lung}&teamId=${TEAM.main}&current=3'`,
  )
  await page.getByRole('tab', { name: '详细' }).waitFor()
  await page.waitForTimeout(1500)
  return page.evaluate<number>(DRAW_SHEETS)
}
