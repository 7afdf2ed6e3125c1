import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from '@playwright/test'
import { teamPatientView } from '../sandbox/patients'
import { teamPatientsIn } from '../sandbox/seed/patients'
import type { Sandbox } from '../sandbox/server'

const PAGE_SIZE = 10
/** The name of the patients on the page that is timed. */
const NEWCOMER = '新来的'
/** The page is held back until the jump to the end has been drawn. */
const JUMP_MS = 2500

/** Scrolls to the end; gives the time from the next page's arrival to the frame after it is drawn. */
const DRAW_NEXT_PAGE = `new Promise((resolve) => {
  const main = document.querySelector('[data-top] main')
  const observer = new MutationObserver(() => {
    if (!main.querySelector('article[aria-label="${NEWCOMER}"]')) return
    observer.disconnect()
    const calls = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/patient/list'))
    requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - calls.at(-1).responseEnd)))
  })
  observer.observe(main, { childList: true, subtree: true })
  performance.clearResourceTimings()
  // The end moves as the rows before it are measured.
  for (const ms of [0, 500, 1000]) setTimeout(() => main.scrollTo(0, main.scrollHeight), ms)
})`

/** What drawing one more page costs on the patients tab when that many rows are loaded. */
export async function nextPageAfter(page: Page, { world }: Sandbox, loaded: number) {
  const samples = teamPatientsIn(world)
    .slice(0, PAGE_SIZE)
    .map((row) => teamPatientView(world, row))
  await page.route('**/team/patient/list', async (route) => {
    const { page: number, query } = route.request().postDataJSON()
    const length = number > 1 ? PAGE_SIZE : query.teamId ? loaded : 0
    const list = Array.from({ length }, (_, index) => ({
      ...samples[index % PAGE_SIZE],
      id: `${number}-${index}`,
      ...(number > 1 && { patient: { ...samples[index]?.patient, name: NEWCOMER } }),
    }))
    if (number > 1) await sleep(JUMP_MS)
    return route.fulfill({
      json: { success: true, code: 0, list, page: number, total: 9999, next_page: true },
    })
  })
  await page.evaluate(`location.hash = '/pages/patient/list'`)
  await page.locator('article').first().waitFor()
  // Pictures and the garbage of the first drawing must have settled.
  await page.waitForTimeout(1500)
  return page.evaluate<number>(DRAW_NEXT_PAGE)
}
