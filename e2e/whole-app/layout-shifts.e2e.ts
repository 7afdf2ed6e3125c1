import type { Page } from '@playwright/test'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'

/** Delays the replies, so that they arrive one after the other. */
async function slowReplies(page: Page) {
  let calls = 0
  await page.route('**/api/tavio/**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 200 + ((++calls * 170) % 900)))
    await route.continue()
  })
}

interface LayoutShift extends PerformanceEntry {
  /** The share of the screen that has moved, multiplied by the distance. */
  value: number
  /** Whether a tap of the doctor has caused the shift. */
  hadRecentInput: boolean
  sources: { node: Node | null; previousRect: DOMRect; currentRect: DOMRect }[]
}

/** The elements that have moved by themselves since the page was loaded. */
const moves = (page: Page) =>
  page.evaluate(async () => {
    const shifts = await new Promise<LayoutShift[]>((resolve) => {
      const observer = new PerformanceObserver((list) => resolve(list.getEntries() as LayoutShift[]))
      observer.observe({ type: 'layout-shift', buffered: true })
      setTimeout(() => resolve([]), 300)
    })
    return shifts
      .filter(({ value, hadRecentInput }) => value > 0.005 && !hadRecentInput)
      .flatMap(({ sources }) => sources)
      .map(({ node, previousRect, currentRect }) =>
        [node?.textContent?.trim().slice(0, 20), previousRect.top, currentRect.top].join(' '),
      )
  })

const PATIENT_PAGE = `/pages/patient/detail?patientId=${PATIENT.lung}&teamId=${TEAM.main}&source=patientList`

for (const address of ['/pages/home', '/pages/patient/list', '/pages/message/index', PATIENT_PAGE])
  test(`nothing on the page moves while the rest of it loads: ${address.split('?')[0]}`, async ({
    app,
    page,
  }) => {
    await slowReplies(page)
    await app.open(address, { as: 'doctor' })
    await page.waitForLoadState('networkidle')
    expect(await moves(page)).toEqual([])
  })

test('a tapped patient shows by name while the page still loads', async ({ app, screen, sandbox }) => {
  await app.open('/pages/patient/list', { as: 'doctor' })
  await interrupt(sandbox, '/patient/get', () =>
    screen.getByRole('article', { name: '夏青黛' }).getByText('夏青黛').click(),
  )
  await expect(screen).toHaveAttribute('data-route', 'pages/patient/detail')
  await expect(screen.getByText('夏青黛')).toHaveCount(2)
  await expect(screen.getByText('肺小结节')).toBeVisible()
  sandbox.control('release')
  await expect(screen.getByText('更多资料')).toBeVisible()
})
