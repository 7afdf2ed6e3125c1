import { expect, test } from 'vitest'
import { placeBeside } from './placement'

const page = { width: 375, height: 800 }
const box = { width: 200, height: 40 }

test.each([
  ['centred under its anchor', 180, 100, 'bottom', { side: 'bottom', left: 90, top: 130, arrow: 100 }],
  ['held in at the right edge', 340, 100, 'top', { side: 'top', left: 167, top: 50, arrow: 183 }],
  ['held in at the left edge', 20, 100, 'top', { side: 'top', left: 8, top: 50, arrow: 22 }],
  ['turned up at the foot of the page', 180, 770, 'bottom', { side: 'top', left: 90, top: 720, arrow: 100 }],
  ['kept on the page', 180, 900, 'bottom', { side: 'top', left: 90, top: 760, arrow: 100 }],
  ['beside its anchor', 20, 100, 'right', { side: 'right', left: 50, top: 90, arrow: 20 }],
] as const)('a box is %s', (_, x, y, side, placement) => {
  expect(placeBeside({ x, y, width: 20, height: 20 }, box, page, side)).toEqual(placement)
})
