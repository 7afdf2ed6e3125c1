import { getWarningVaule } from '@/common/clinicalText'
import { groupBy } from '@/common/grouping'
import { formatUnit } from '@/common/labUnits'
import type { IndicatorRange } from '@/features/warnings/api'
import { indicatorLabel } from '@/features/warnings/indicatorLabel'
import { LUNG_FUNCTION, numberIn, type InspectEntry, type InspectPoint } from './inspections'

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

/** An indicator over time, oldest first, with the warning range that applies to it. */
export function trendOf({ title, points }: Indicator, ranges: IndicatorRange[]) {
  const plotted = points
    .flatMap((point) => {
      const value = numberIn(point.value)
      return value === undefined ? [] : { ...point, value }
    })
    .sort((a, b) => timeOf(a).localeCompare(timeOf(b)))
  const range = ranges.find((setting) => indicatorLabel(setting) === title)
  // The bounds go onto the same scale as the results.
  const limits = [range?.minNormalValue, range?.maxNormalValue].flatMap((bound) =>
    bound ? formatUnit(title, range?.unit, bound).value : [],
  )
  const highest = Math.max(0, ...limits, ...plotted.map((point) => point.value))
  const rangeName = range?.earlyWarningSettingType === 'System' ? '参考范围：' : '自定义范围：'
  // A result of 0 is not converted, so its unit need not be that of the scale.
  const unit = (plotted.find((point) => point.value) ?? plotted[0])?.unit ?? ''
  const isOnScale = (point: InspectPoint) => !point.value || point.unit.toLowerCase() === unit.toLowerCase()
  return {
    points: plotted,
    unit,
    /** A result in a unit that cannot be converted says so, or it would be read in the legend's. */
    labels: plotted.map((point) =>
      isOnScale(point) ? `${point.value}` : `${point.value}\n${point.unit}`.trim(),
    ),
    limits,
    /** The top of the axis, which leaves room above the upper bound. */
    top: range && highest ? roundTop((highest * 4) / 3) : undefined,
    chartTip: range ? rangeName + getWarningVaule(range) : '',
  }
}
