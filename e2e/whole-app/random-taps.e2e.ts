// A walker that taps, types and goes back by chance, while the server delays and drops replies.
import type { Page } from '@playwright/test'
import { withQuery } from '@/runtime/address'
import { ACCOUNTS, type Account } from '../../sandbox/seed/accounts'
import { seededRandom } from '../../sandbox/seed/random'
import { SEEDS } from '../support/chance'
import { HOSTILE } from '../support/hostile'
import { expect, test } from '../support/journey'
import { routesWithPage, sampleOf } from '../support/samples'
import { watchRequests } from '../support/tour'

const STEPS = 60
/** After so many steps, the walker opens a random page by a link. Taps from the home page seldom get far. */
const STEPS_ON_A_TRAIL = 10
const TEXTS = ['', ' ', '0', '-1', '12.5', '肺', '13800000001', HOSTILE]

/** The controls that a finger can reach, in the order of the document. */
const controlsOn = (page: Page) =>
  page.evaluate(() => {
    const CONTROL =
      'button:enabled, a[href], input, textarea, label, [contenteditable], [role=button], [role=tab], [role=switch], [role=radio], [role=checkbox], [role=option]'
    const FIELD = 'textarea, [contenteditable], input:not([type=checkbox], [type=radio], [type=file])'
    return [...document.querySelectorAll<HTMLElement>(CONTROL)].flatMap((control) => {
      if (control.closest('[inert]')) return []
      const { left, top, width, height } = control.getBoundingClientRect()
      const [x, y] = [Math.round(left + width / 2), Math.round(top + height / 2)]
      if (!control.contains(document.elementFromPoint(x, y))) return []
      const name = control.ariaLabel || control.getAttribute('placeholder') || control.innerText
      return { x, y, name: name.replace(/\s+/g, ' ').slice(0, 24), takesText: control.matches(FIELD) }
    })
  })

for (const account of Object.keys(ACCOUNTS) as Account[]) {
  for (const seed of SEEDS) {
    test(`random taps as ${account}, seed ${seed}`, async ({ app, page, sandbox }) => {
      test.setTimeout(STEPS * 3000)
      const random = seededRandom(`${account} ${seed}`)
      const settled = watchRequests(page)
      const steps: string[] = []
      const samples = routesWithPage.map((route) => ({ route, ...sampleOf(route, sandbox.world) }))
      page.on('filechooser', () => steps.push('(no file is chosen)'))
      page.on('popup', (popup) => void popup.close())

      async function followLink() {
        const { route, query, storage, handOver } = random.pick(samples)
        const address = withQuery(`/${route}`, query)
        steps.push(`start at ${address}`)
        await app.open(address, { as: account, storage: { ...storage, ...handOver } })
      }

      async function act() {
        const controls = await controlsOn(page)
        const [goesBack, control, text] = [random.chance(0.1), random.pick(controls), random.pick(TEXTS)]
        if (goesBack || !controls.length) {
          steps.push('back')
          // On the first page, going back would leave the app.
          return page.evaluate(() => void (history.state?.depth && history.back()))
        }
        steps.push(`tap "${control.name}" at ${control.x},${control.y}`)
        await page.touchscreen.tap(control.x, control.y)
        if (!control.takesText) return
        steps.push(`type ${JSON.stringify(text)}`)
        await page.keyboard.press('ControlOrMeta+A')
        await page.keyboard.insertText(text)
      }

      /** Ignores the error of a page that has reloaded itself, which some buttons do. */
      function ignoreReload(error: Error) {
        if (!/context was destroyed/.test(error.message)) throw error
      }

      for (let step = 0; step < STEPS && !app.uncaught.length; step++) {
        const fault = random.chance(0.25) ? random.pick(['delayNext', 'dropNext'] as const) : undefined
        if (fault) {
          steps.push(fault)
          sandbox.control(fault, { path: '', ...(fault === 'delayNext' && { ms: 800 }) })
        }
        if (step % STEPS_ON_A_TRAIL === 0) await followLink()
        else await act().catch(ignoreReload)
        // The next tap doesn't wait for slow replies.
        await settled(300).catch(ignoreReload)
      }
      expect(app.uncaught.splice(0), `after these steps (SEED=${seed}):\n${steps.join('\n')}\n`).toEqual([])
    })
  }
}
