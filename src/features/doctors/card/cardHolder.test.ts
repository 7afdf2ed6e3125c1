import { expect, it } from 'vitest'
import { careSiteLines } from './cardHolder'

const site = (length: number) => '院'.repeat(length)

it.each([
  [10, [`${site(10)}  肿瘤科`]],
  [12, [`${site(12)}  肿瘤`, '科']],
  [16, [site(16), '肿瘤科']],
  [20, [site(16), `${site(4)}  肿瘤科`]],
])('breaks the line for a hospital of %i characters', (length, lines) => {
  expect(careSiteLines({ careSiteName: site(length), departmentName: '肿瘤科' })).toEqual(lines)
})
