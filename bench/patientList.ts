import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from '@playwright/test'
import { teamPatientView } from '../sandbox/patients'
import { issuedView } from '../sandbox/plans/progress'
import { issuedPlansIn } from '../sandbox/seed/issuedPlans'
import { teamPatientsIn } from '../sandbox/seed/patients'
import { PLAN } from '../sandbox/seed/plans'
import { TEAM } from '../sandbox/seed/teams'
import type { Sandbox } from '../sandbox/server'
import type { World } from '../sandbox/world'

const PAGE_SIZE = 10
/** The name of all patients in the page of rows that is timed. */
const NEWCOMER = '新来的'
/**
 * How long the server's reply with the next rows waits, so that the jump to the list's end has been drawn before it.
 */
const JUMP_MS = 2500

const LISTS = {
  team: {
    address: '/pages/patient/list',
    path: '/team/patient/list',
    rowsIn: (world: World) => teamPatientsIn(world).map((row) => teamPatientView(world, row)),
  },
  plan: {
    address: `/pages/management-plan/patient-list?planId=${PLAN.targeted}&teamId=${TEAM.main}`,
    path: '/management-plan/patient/list4Sort',
    rowsIn: (world: World) => issuedPlansIn(world).map((row) => issuedView(world, row)),
  },
}

/**
 * Scrolls a list of patients to its end; gives the time from the next page's arrival to the frame after it is drawn.
 */
const drawNextPage = (path: string) => `new Promise((resolve) => {
  const main = document.querySelector('[data-top] main')
  const observer = new MutationObserver((changes) => {
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes])
    if (!added.some(({ textContent }) => textContent.includes('${NEWCOMER}'))) return
    observer.disconnect()
    const calls = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('${path}'))
    requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - calls.at(-1).responseEnd)))
  })
  observer.observe(main, { childList: true, subtree: true })
  performance.clearResourceTimings()
  // Scrolls to the end several times, since the end moves while the rows before it are measured.
  for (const ms of [0, 500, 1000]) setTimeout(() => main.scrollTo(0, main.scrollHeight), ms)
})`

/** The time to draw one more page of rows in a list of patients that has loaded so many. */
export async function nextPageAfter(
  page: Page,
  { world }: Sandbox,
  loaded: number,
  list: keyof typeof LISTS = 'team',
) {
  const { address, path, rowsIn } = LISTS[list]
  const samples = rowsIn(world).slice(0, PAGE_SIZE)
  await page.route(`**${path}`, async (route) => {
    const { page: number, query } = route.request().postDataJSON()
    const length = number > 1 ? PAGE_SIZE : query.teamId ? loaded : 0
    const rows = Array.from({ length }, (_, index) => {
      const sample = samples[index % PAGE_SIZE]
      const name = number > 1 ? NEWCOMER : `患者${index}号`
      return { ...sample, id: `${number}-${index}`, patient: { ...sample?.patient, name } }
    })
    if (number > 1) await sleep(JUMP_MS)
    return route.fulfill({
      json: { success: true, code: 0, list: rows, page: number, total: 9999, next_page: true },
    })
  })
  await page.evaluate(`location.hash = '${address}'`)
  await page.getByText('患者0号').waitFor()
  // Waits until pictures have loaded and the garbage of the first drawing has been collected.
  await page.waitForTimeout(1500)
  return page.evaluate<number>(drawNextPage(path))
}
