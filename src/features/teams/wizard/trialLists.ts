import type { LimitFreeSetting } from '@/common/team'

export const NO_TRIAL: LimitFreeSetting = { limitFreeType: null, limitFreeDays: null, limitFreeCount: null }

const ONE_TO_TEN = Array.from({ length: 10 }, (_, index) => index + 1)

/**
 * The choices for the length of a free trial, in days. `countList` has those for a trial that ends after some messages.
 */
export const timeList = [
  ...[...ONE_TO_TEN, 30].map((val) => ({ val, name: `${val}天` })),
  { val: 90, name: '3个月(90天)' },
]

export const countList = ONE_TO_TEN.map((val) => ({ val, name: `${val}条` }))
