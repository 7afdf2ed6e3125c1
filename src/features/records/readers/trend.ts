import { getWarningVaule } from '@/common/clinicalText'
import { groupBy } from '@/common/grouping'
import { beyondIn, flagOf, signed } from '@/common/labResults'
import { formatUnit, isSameUnit, numberIn, unitText } from '@/common/labUnits'
import type { IndicatorRange } from '@/features/warnings/api'
import { rangeFor } from '@/features/warnings/indicators'
import { LUNG_FUNCTION, type InspectEntry, type InspectPoint } from './inspections'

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
  return groupBy(allPoints, (point) => point.title)
    .map(({ key, items }) => ({ title: key, points: items }))
    .filter(({ title }) => title && !title.includes('备注'))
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

/** An indicator over time, oldest first, with the range that applies to it. */
export function trendOf({ title, points }: Indicator, ranges: readonly IndicatorRange[]) {
  const range = rangeFor(title, ranges)
  const results = points
    .filter(({ value }) => value !== '')
    .sort((a, b) => timeOf(a).localeCompare(timeOf(b)))
    .map((point) => ({
      ...point,
      amount: numberIn(point.value),
      beyond: beyondIn(point.value),
      flag: flagOf(point, range),
    }))
  const amounts = results.flatMap(({ amount }) => amount ?? [])
  // A result of 0 is not converted, so its unit need not be that of the scale.
  const unit = (results.find(({ amount }) => amount) ?? results[0])?.unit ?? ''

  // The bounds go onto the same scale as the results.
  const [low, high] = [range?.minNormalValue, range?.maxNormalValue].map((bound) =>
    bound ? formatUnit(title, range?.unit, bound).value : undefined,
  )
  const highest = (...heights: (number | undefined)[]) =>
    Math.max(0, ...heights.flatMap((height) => height ?? []))
  const scale = highest(low, high, ...amounts) || highest(...results.map(({ beyond }) => beyond?.amount)) || 1
  const rangeName = range?.earlyWarningSettingType === 'System' ? '参考范围：' : '自定义范围：'
  return {
    unit,
    points: results.map(({ day, value, unit: ownUnit, amount, beyond, flag }) => {
      const text = signed(value, flag)
      return {
        day,
        tip: `${day}\n${text} ${unitText(ownUnit)}`.trim(),
        value: amount,
        /** For one such as ">1000" or "阴性", which has no place on the line. */
        edge: beyond?.side === 'above' ? ('top' as const) : ('bottom' as const),
        /** A result in a unit that cannot be converted says so, or it would be read in the legend's. */
        label: !value || isSameUnit(ownUnit, unit) ? text : `${text}\n${unitText(ownUnit)}`.trim(),
        alarming: !!flag,
      }
    }),
    band: range && (low || high) ? { low, high } : undefined,
    /** The top of the axis, which leaves room above the range and for what stands at the edge. */
    top: range || amounts.length < results.length ? roundTop((scale * 4) / 3) : undefined,
    chartTip: range ? rangeName + getWarningVaule(range) : '',
  }
}
