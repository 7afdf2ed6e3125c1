// Every figure is a ratio of two measurements of this run, so it means the same on a fast and a slow machine.
import { resolve } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import { build } from 'vite'
import { PATIENT } from '../sandbox/seed/patients'
import { TEAM } from '../sandbox/seed/teams'
import { startSandbox } from '../sandbox/server'
import { findBrowser } from '../scripts/browser'
import { buildForTests } from '../scripts/build'
import { chunks } from './answerStream'
import { arrivals, keyPresses } from './chat'
import { liveRefreshes } from './messages'
import { nextPageAfter } from './patientList'
import { paperRecord } from './pictures'
import { close, firstSight, memory, onNewPhone, open, patientOfList, startUp } from './probes'
import { labSheets } from './records'

const STARTS = 9
const WEAK_STARTS = 5
const OPENINGS = 11
const MEMORY_RUNS = 3
/**
 * How often the arrival of chat messages is measured. It takes a few milliseconds, and single runs differ by a third.
 */
const ARRIVAL_RUNS = 7
/** The ordinary page that is opened and closed: it has a title bar, a request and a list. */
const PAGE = '/pages/physician/hospital'

/** `npm run bench -- once` only tries whether the benchmark runs to its end. */
const isTrial = process.argv[2] === 'once'

async function repeat<Result>(times: number, run: () => Promise<Result>) {
  const results: Result[] = []
  while (results.length < (isTrial ? 1 : times)) results.push(await run())
  return results
}

function median<Row>(rows: Row[], valueOf: (row: Row) => number) {
  return rows.map(valueOf).sort((a, b) => a - b)[Math.floor(rows.length / 2)] ?? NaN
}

async function openAndClose(page: Page) {
  const ms = await open(page, PAGE)
  await close(page)
  return ms
}

/**
 * Times the opening of a page on one page and on nine, in turn, so that warming up and a busy machine affect both
 * alike.
 */
function openings(page: Page) {
  async function whenAtRest() {
    await openAndClose(page)
    // Waits for the page below, which reloads when it is uncovered. The home page has much more to reload than others.
    await page.waitForTimeout(1000)
    return openAndClose(page)
  }
  return repeat(OPENINGS, async () => {
    const onOne = await whenAtRest()
    await repeat(8, () => open(page, PAGE))
    const onNine = await whenAtRest()
    await repeat(8, () => close(page))
    return { onOne, onNine }
  })
}

async function growth(page: Page) {
  await repeat(20, () => openAndClose(page))
  const early = await memory(page)
  await repeat(180, () => openAndClose(page))
  return { early, late: await memory(page) }
}

const floorDir = resolve('.cache/floor')
await build({
  configFile: 'vite.config.ts',
  root: 'bench/floor',
  logLevel: 'warn',
  build: { outDir: floorDir, emptyOutDir: true },
})
const floor = await startSandbox({ appDir: floorDir })
const app = await startSandbox({ appDir: await buildForTests() })
const executablePath = await findBrowser()
const browser = await chromium.launch({ executablePath })
// A browser that compiles no scripts, for measuring memory. Compiled code counts as heap, and grows although nothing
// leaks.
const interpreter = await chromium.launch({ executablePath, args: ['--js-flags=--jitless'] })

function figure<Row>(name: string, budget: number, rows: Row[], pair: (row: Row) => [number, number]) {
  if (isTrial) return
  const measured = median(rows, (row) => pair(row)[0])
  const against = median(rows, (row) => pair(row)[1])
  const ratio = measured / against
  const verdict = ratio <= budget ? 'within' : 'OVER'
  if (verdict === 'OVER') process.exitCode = 1
  const values = `${Math.round(measured)} / ${Math.round(against)} = ${ratio.toFixed(2)}`
  console.log(`${name}: ${values}, ${verdict} ${budget}`)
}

const groups = {
  async start() {
    const runs = await repeat(STARTS, async () => ({
      floor: await onNewPhone(browser, floor, startUp),
      app: await onNewPhone(browser, app, startUp),
    }))
    figure('Script and style (KB), to the floor', 1.65, runs, (run) => [
      run.app.kilobytes,
      run.floor.kilobytes,
    ])
    figure('Cold start (ms), to the floor', 1.25, runs, (run) => [run.app.ms, run.floor.ms])
  },

  async weakLine() {
    const patient = `/pages/patient/detail?patientId=${PATIENT.lung}&teamId=${TEAM.main}`
    const runs = await repeat(WEAK_STARTS, async () => ({
      floor: await firstSight(browser, floor, '/', { until: '患者' }),
      floorAgain: await firstSight(browser, floor, '/', { until: '患者', again: true }),
      signIn: await firstSight(browser, app, '/pages/login', { until: '欢迎使用' }),
      patient: await firstSight(browser, app, patient, { until: '林半夏', as: 'doctor', again: true }),
      fromList: await patientOfList(browser, app),
      fromListAgain: await patientOfList(browser, app, { again: true }),
    }))
    figure('Sign-in screen on a weak line (ms), to the floor', 1.5, runs, (run) => [run.signIn, run.floor])
    figure('A patient on a weak line (ms), to the floor', 8, runs, (run) => [run.patient, run.floorAgain])
    figure('A patient of the list, for the first time (ms), to again', 1.5, runs, (run) => [
      run.fromList.ms,
      run.fromListAgain.ms,
    ])
    figure('Files that this takes', 12, runs, (run) => [run.fromList.files, 1])
  },

  async opening() {
    const runs = await onNewPhone(browser, app, openings)
    figure('Opening on nine pages (ms), to on one', 1.2, runs, (run) => [run.onNine, run.onOne])
  },

  async chat() {
    const arrived = await onNewPhone(browser, app, (page) => repeat(ARRIVAL_RUNS, () => arrivals(page)))
    figure('Arriving message among 5,000 (µs), to among 50', 1.5, arrived, (run) => [run.many, run.few])
    const typed = await onNewPhone(browser, app, (page) => repeat(3, () => keyPresses(page)))
    figure('Key press among 5,000 (µs), to among 50', 1.5, typed, (run) => [run.many, run.few])
  },

  async assistant() {
    const runs = await onNewPhone(browser, app, (page) => repeat(3, () => chunks(page)))
    figure('A chunk after 10,000 characters (µs), to at the start', 2, runs, (run) => [run.end, run.start])
  },

  async messages() {
    const runs = await repeat(3, () => liveRefreshes(browser, app))
    figure('Live refresh among 500 rooms (µs), to among 20', 1.5, runs, (run) => [run.many, run.few])
  },

  async patients() {
    const runs = await repeat(7, async () => ({
      short: await onNewPhone(browser, app, (page) => nextPageAfter(page, app, 10)),
      long: await onNewPhone(browser, app, (page) => nextPageAfter(page, app, 2000)),
    }))
    figure('A page after 2,000 patients (ms), to after 10', 1.5, runs, (run) => [run.long, run.short])
  },

  async followers() {
    const runs = await repeat(3, async () => ({
      short: await onNewPhone(browser, app, (page) => nextPageAfter(page, app, 100, 'plan')),
      long: await onNewPhone(browser, app, (page) => nextPageAfter(page, app, 1000, 'plan')),
    }))
    figure("A page after 1,000 of a plan's patients (ms), to after 100", 8, runs, (run) => [
      run.long,
      run.short,
    ])
  },

  async records() {
    const runs = await repeat(5, async () => ({
      few: await onNewPhone(browser, app, (page) => labSheets(page, app, 40)),
      many: await onNewPhone(browser, app, (page) => labSheets(page, app, 400)),
    }))
    figure('400 lab sheets (ms), to 40', 1.5, runs, (run) => [run.many, run.few])
  },

  async pictures() {
    const smaller = await onNewPhone(browser, app, (page) => paperRecord(page, 'jpg'), 'dataManager')
    const whole = await onNewPhone(browser, app, (page) => paperRecord(page, 'png'), 'dataManager')
    figure('Sixty photos made smaller (ms), to at full size', 0.5, [0], () => [smaller, whole])
  },

  async memory() {
    const runs = await repeat(MEMORY_RUNS, () => onNewPhone(interpreter, app, growth))
    figure('Heap after 200 pages (KB), to after 20', 1.1, runs, (run) => [run.late.heap, run.early.heap])
    figure('Nodes after 200 pages, to after 20', 1.1, runs, (run) => [run.late.nodes, run.early.nodes])
    figure('Listeners after 200 pages, to after 20', 1.1, runs, (run) => [
      run.late.listeners,
      run.early.listeners,
    ])
  },
}

// The groups of figures to measure: `npm run bench -- start chat` runs only those two. The pictures take too long for a
// trial.
const asked = isTrial ? Object.keys(groups).filter((name) => name !== 'pictures') : process.argv.slice(2)
for (const [name, measure] of Object.entries(groups)) {
  if (!asked.length || asked.includes(name)) await measure()
}
await Promise.all([browser.close(), interpreter.close(), floor.close(), app.close()])
