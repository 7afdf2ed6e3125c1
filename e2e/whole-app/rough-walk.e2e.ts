// The walk again, against a bad server and with bad text.
import { createHash } from 'node:crypto'
import { rewritingIn } from '../../sandbox/engine/faults'
import type { Sandbox } from '../../sandbox/server'
import type { App } from '../support/app'
import { SEEDS } from '../support/chance'
import { declared, thinning } from '../support/declared'
import { flawsOf, loadingOn, sidewaysOn } from '../support/flaws'
import { HOSTILE, withHostileTexts } from '../support/hostile'
import { test } from '../support/journey'
import { routesWithPage } from '../support/samples'
import { tour, leaveDuringSaves, type Tour } from '../support/tour'

const ROUTES_IN_A_TEST = 24

type Hardship = (app: App, sandbox: Sandbox) => Promise<Pick<Tour, 'query'> | void>

const leavingOut =
  (drops: (name: string) => boolean): Hardship =>
  async (_, { world }) => {
    rewritingIn(world).rewrite = await thinning(drops)
  }

/** Leaving out a field also hides the fields inside it, so longer runs leave out only a third. */
const someFields = SEEDS.filter((seed) => seed > 1).map((seed) => [
  `a third of the optional fields left out, seed ${seed}`,
  leavingOut((name) => createHash('sha1').update(`${seed} ${name}`).digest().readUInt8() % 3 === 0),
])

const HARDSHIPS: Record<string, Hardship> = {
  'every call failing': async (_, sandbox) => sandbox.control('failNext', { path: '', times: Infinity }),

  'the connection refused': async ({ page }) => {
    await page.route('**/api/**', (call) => call.abort('connectionrefused'))
    await page.routeWebSocket(/./, (socket) => socket.close())
  },

  'every optional field left out': leavingOut(() => true),
  ...Object.fromEntries(someFields),

  'hostile names and texts': async (_, { world }) => {
    rewritingIn(world).rewrite = withHostileTexts
  },

  'hostile query values': async () => {
    const { queryNames } = await declared()
    const namesOf = (route: string) => ['shareKey', ...(queryNames[route] ?? [])]
    return { query: (route) => Object.fromEntries(namesOf(route).map((name) => [name, HOSTILE])) }
  },
}

async function flawsOn({ page, screen }: App) {
  const found = await Promise.all([flawsOf(screen), loadingOn(page), sidewaysOn(screen)])
  // The hostile markup contains a broken picture on purpose.
  return found.flat().filter((flaw) => !/^broken picture: .*src="x"/.test(flaw))
}

for (let first = 0; first < routesWithPage.length; first += ROUTES_IN_A_TEST) {
  const routes = routesWithPage.slice(first, first + ROUTES_IN_A_TEST)
  for (const [name, impose] of Object.entries(HARDSHIPS)) {
    test(`with ${name}: ${routes[0]} and the routes after it`, async ({ app, sandbox }) => {
      test.setTimeout(routes.length * 15_000)
      await tour(app, sandbox.world, { routes, flaws: () => flawsOn(app), ...(await impose(app, sandbox)) })
    })
  }

  test(`leaving each page during a save: ${routes[0]} and the routes after it`, async ({ app, sandbox }) => {
    test.setTimeout(routes.length * 15_000)
    await leaveDuringSaves(app, sandbox, routes)
  })
}
