import { expect, test } from 'vitest'
import { shrinkScale } from './legibleSize'

test.each([
  { name: 'a photo', size: [4000, 3000], smaller: [2500, 1875] },
  { name: 'a photo held upright', size: [6000, 8000], smaller: [1875, 2500] },
  { name: 'a small one', size: [2400, 1800], smaller: [2400, 1800] },
  { name: 'a long screenshot', size: [1080, 12000], smaller: [1080, 12000] },
  { name: 'a panorama', size: [15000, 3750], smaller: [5000, 1250] },
])('$name keeps its legible size', ({ size: [width = 0, height = 0], smaller }) => {
  const scale = shrinkScale(width, height)
  expect([width * scale, height * scale].map(Math.round)).toEqual(smaller)
})
