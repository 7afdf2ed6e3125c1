import { groupBy } from '@/common/grouping'
import { flagOf, readResult, signed } from '@/common/labResults'
import { factorBetween } from '@/common/labScales'
import { formatUnit, getWarningVaule, unitText } from '@/common/labUnits'
import type { IndicatorRange } from '@/features/warnings/api'
import { rangeFor, rangeName, speltTitle } from '@/features/warnings/indicators'
import { isRemark, LUNG_FUNCTION, type InspectEntry, type InspectPoint } from './inspections'

export interface Indicator {
  title: string
  points: InspectPoint[]
}

/** The indicators of one lab sheet that are offered for the chart. */
export function indicatorsOf(entries: InspectEntry[]): Indicator[] {
  const isLungFunction = entries[0]?.title === LUNG_FUNCTION
  const allPoints = entries.flatMap(({ points = [], record: { createTime } }) =>
    points.map((point) => ({ ...point, createTime })),
  )
  return groupBy(allPoints, (point) => speltTitle(point.title))
    .map(({ items }) => ({ title: items[0].title, points: items }))
    .filter((indicator) => indicator.title && !isRemark(indicator))
    .filter(({ points }) => !isLungFunction || points.some((point) => point.value !== ''))
}

const AXIS_DIVISIONS = 5
const ROUND_STEPS = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8]

/** The lowest top of the axis that reaches `least` in round steps. */
function roundTop(least: number) {
  const step = least / AXIS_DIVISIONS
  const magnitude = 10 ** Math.floor(Math.log10(step))
  return (ROUND_STEPS.find((round) => round * magnitude >= step) ?? 10) * magnitude * AXIS_DIVISIONS
}

const timeOf = ({ day, createTime = '' }: InspectPoint) => `${day} ${createTime}`

const EDGES = { above: 'top', below: 'bottom' } as const

/** An indicator over time, oldest first, on the scale of the range that applies to it. */
export function trendOf({ title, points }: Indicator, ranges: readonly IndicatorRange[]) {
  const range = rangeFor(title, ranges)
  const measured = points
    .filter(({ value }) => value !== '')
    .sort((a, b) => timeOf(a).localeCompare(timeOf(b)))
  const [firstUnit] = measured.flatMap((point) => (readResult(point).amount && point.unit) || [])
  const rangeUnit = range?.unit ?? firstUnit ?? ''
  const [low, high] = [range?.minNormalValue, range?.maxNormalValue].map((bound) =>
    bound ? formatUnit(title, rangeUnit, bound) : undefined,
  )
  const unit = (low ?? high)?.unit ?? rangeUnit

  const results = measured.map((point) => ({
    ...point,
    reading: readResult(point, unit),
    flag: flagOf(point, range),
  }))
  const highest = (...heights: (number | undefined)[]) =>
    Math.max(0, ...heights.flatMap((height) => height ?? []))
  const amounts = results.flatMap(({ reading: { amount, beyond } }) => (beyond ? [] : (amount ?? [])))
  const scale =
    highest(low?.value, high?.value, ...amounts) ||
    highest(...results.map(({ reading }) => reading.amount)) ||
    1
  return {
    unit,
    points: results.map(({ day, value, reading: { amount, beyond, unit: ownUnit }, flag }) => {
      const text = signed(value, flag)
      const isOnScale = factorBetween(ownUnit, unit) === 1
      return {
        day,
        tip: `${day}\n${text} ${unitText(ownUnit)}`.trim(),
        value: beyond ? undefined : amount,
        /** For one such as ">1000", which has no place on the line. One without an amount stands under its day. */
        edge: beyond && EDGES[beyond],
        /** A result in another unit says so, or it would be read in the legend's. */
        label: isOnScale ? text : `${text}\n${unitText(ownUnit)}`.trim(),
        alarming: !!flag && flag !== 'unclear',
      }
    }),
    band: low || high ? { low: low?.value, high: high?.value } : undefined,
    /** The top of the axis, which leaves room above the range and for what stands at the edge. */
    top: range || amounts.length < results.length ? roundTop((scale * 4) / 3) : undefined,
    chartTip: range ? rangeName(range) + getWarningVaule(range) : '',
  }
}
