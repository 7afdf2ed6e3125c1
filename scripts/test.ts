// Runs every check, even after one has failed, and prints the totals. `all` adds the other journeys and the benchmark.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { availableParallelism } from 'node:os'

interface Count {
  passed: number
  failed: number
}

interface Journeys {
  stats: { expected: number; flaky: number; unexpected: number }
  suites: Suite[]
}

interface Suite {
  suites?: Suite[]
  specs: { file: string; title: string; tests: { status: string }[] }[]
}

const CHECKS = ['types', 'lint', 'conditions', 'format:check', 'unused', 'imports']
const REPORT = `.cache/report-${process.pid}.json`
const takesAll = process.argv.includes('all')
const JOURNEYS = takesAll ? '' : '--grep=@main-road'
const WORKERS = String(Math.ceil(availableParallelism() * 0.75))

/** Runs one check. Checks run in parallel, so each prints its output at once when it ends. */
async function check(script: string): Promise<Count> {
  const started = Date.now()
  const child = spawn(`npm run -s ${script} 2>&1`, { shell: true })
  let output = ''
  child.stdout.setEncoding('utf8').on('data', (text: string) => (output += text))
  const [code] = await once(child, 'close')
  console.log(`${code === 0 ? '✓' : '✗'} ${script} (${Math.round((Date.now() - started) / 1000)} s)`)
  if (code !== 0) console.log(output)
  return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 }
}

/** Runs a test runner and reads its report. A runner that crashes counts as one failure. */
async function suite<Report>(command: string, count: (report: Report) => Count): Promise<Count> {
  const env = { WORKERS, ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: REPORT }
  const [code] = await once(spawn(`npm run -s ${command}`, { shell: true, stdio: 'inherit', env }), 'close')
  if (!existsSync(REPORT)) return { passed: 0, failed: 1 }
  const { passed, failed } = count(JSON.parse(readFileSync(REPORT, 'utf8')) as Report)
  rmSync(REPORT)
  return { passed, failed: code === 0 ? failed : Math.max(failed, 1) }
}

/** Journeys that passed only at the second try. They have a fault, too, if only in what they wait for. */
const secondTries: string[] = []

const unsteadyIn = ({ suites = [], specs }: Suite): string[] => [
  ...specs
    .filter(({ tests }) => tests.some(({ status }) => status === 'flaky'))
    .map(({ file, title }) => `${file} › ${title}`),
  ...suites.flatMap(unsteadyIn),
]

const checks = Promise.all(CHECKS.map(check))
const counts = [
  await suite<{ numPassedTests: number; numFailedTests: number }>(
    `unit -- --reporter=dot --reporter=json --outputFile.json=${REPORT}`,
    (report) => ({ passed: report.numPassedTests, failed: report.numFailedTests }),
  ),
  await suite<Journeys>(`e2e -- --reporter=dot,json --retries=1 ${JOURNEYS}`, ({ stats, suites }) => {
    secondTries.push(...suites.flatMap(unsteadyIn))
    return { passed: stats.expected + stats.flaky, failed: stats.unexpected }
  }),
  ...(await checks),
  ...(takesAll ? [await check('bench -- once')] : []),
]

const sum = (kind: keyof Count) => counts.reduce((total, count) => total + count[kind], 0)
if (secondTries.length) console.log(`\nOnly at the second try: ${secondTries.join('; ')}`)
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`)
process.exitCode = sum('failed') ? 1 : 0
