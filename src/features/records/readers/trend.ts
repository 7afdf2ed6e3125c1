import { groupBy } from '@/common/grouping'
import type { Span } from '@/common/results/labFigures'
import {
  flagOf,
  onScale,
  rangesOf,
  readResult,
  withFlagSign,
  spanOf,
  withFootnote,
} from '@/common/results/labResults'
import { factorBetween } from '@/common/results/labScales'
import { formatUnit, getWarningVaule, unitText } from '@/common/results/labUnits'
import type { Point } from '@/components/chart/options'
import type { IndicatorRange } from '@/features/warnings/api'
import { fullTitle, rangesFor, normalisedTitle } from '@/features/warnings/indicators'
import { isRemark, LUNG_FUNCTION, type InspectEntry, type InspectPoint } from './inspections'

export interface IndicatorSeries {
  title: string
  points: InspectPoint[]
}

/** The indicators that can be charted from a patient's sheets of one kind, such as 血常规, each with its results over time. */
export function indicatorsOf(entries: InspectEntry[]): IndicatorSeries[] {
  const isLungFunction = entries[0]?.title === LUNG_FUNCTION
  const allPoints = entries.flatMap(({ points = [], record: { createTime } }) =>
    points.map((point) => ({ ...point, createTime })),
  )
  const titles = groupBy(allPoints, ({ title }) => normalisedTitle(title)).map(({ key, items }) => ({
    key,
    items,
    /** The result by whose unit titles are compared: a counted one if cells are also given in per cent under this title. */
    typical: items.find(({ unit }) => unit && unit !== '%') ?? items[0],
  }))
  /**
   * The titles that may stand for the same indicator as this result: those whose unit can be converted to its own. Some
   * cells are both counted and given in per cent, which are two indicators.
   */
  const keysBeside = ({ title, unit }: InspectPoint) =>
    titles
      .filter(
        ({ typical: other }) => !unit || !other.unit || factorBetween(unit, other.unit, title + other.title),
      )
      .map(({ key }) => key)
  return groupBy(titles, ({ key, typical }) => fullTitle(key, keysBeside(typical)))
    .map(({ items }) => ({ title: items[0].items[0].title, points: items.flatMap((title) => title.items) }))
    .filter((indicator) => indicator.title && !isRemark(indicator))
    .filter(({ points }) => !isLungFunction || points.some((point) => point.value !== ''))
}

const AXIS_DIVISIONS = 5
const ROUND_STEPS = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8]

/** The top of the chart's value axis: the lowest one that reaches `least` in round steps. */
function roundTop(least: number) {
  const step = least / AXIS_DIVISIONS
  const magnitude = 10 ** Math.floor(Math.log10(step))
  return (ROUND_STEPS.find((round) => round * magnitude >= step) ?? 10) * magnitude * AXIS_DIVISIONS
}

const timeOf = ({ day, createTime = '' }: InspectPoint) => `${day} ${createTime}`

type Ends = Pick<Span, 'from' | 'to'>

/**
 * The ends of a range that the chart's value axis must reach. 0 and infinity are left out, since the axis ends there
 * anyway.
 */
const heightsOf = (ends?: Ends) => (ends ? [ends.from, ends.to].filter((end) => end && end < Infinity) : [])

/**
 * Where the chart draws a result: at its `value`, or at an edge if it is only a limit, such as ">1000". A result with
 * neither is written below its day.
 */
function placeOf({ from, to }: Ends = { from: 1, to: 2 }): Pick<Point, 'value' | 'edge'> {
  const value = from === to && from >= 0 ? from : undefined
  const edge = to === Infinity ? 'top' : from === 0 && to > 0 ? 'bottom' : undefined
  return { value, edge }
}

const rangeText = ({ from, to, unit }: Span) =>
  getWarningVaule({ minNormalValue: from, maxNormalValue: to === Infinity ? undefined : to, unit })

/**
 * The label of a result's point in the chart. A long footnote is cut, so that it does not cover the neighbours, but
 * never within a number. A tap on the point shows all of it.
 */
function shortLabel(text: string) {
  const [number, footnote] = withFootnote(text)
  return number + (footnote.length > 10 ? `${footnote.slice(0, 4).replace(/[\d.]+$/, '')}…` : footnote)
}

/**
 * The chart of an indicator over time, oldest result first, on the scale of the range by which the newest result is
 * judged.
 */
export function trendOf({ title, points }: IndicatorSeries, ranges: readonly IndicatorRange[]) {
  const { reference, limits } = rangesFor(title, ranges)
  const [usual, teamLimits] = [spanOf(reference), spanOf(limits)]
  const results = points
    .filter(({ value }) => value !== '')
    .sort((a, b) => timeOf(a).localeCompare(timeOf(b)))
    .map((point) => ({
      ...point,
      figure: readResult(point).figure,
      flag: point.isAnswer ? undefined : flagOf(point, usual, teamLimits),
    }))
  const dated = results.filter(({ day }) => day)

  const [judgedBy] = rangesOf(dated.at(-1) ?? {}, usual)
  const measures = [judgedBy, teamLimits, ...results.map(({ figure }) => figure)]
  const { unit } = formatUnit(title, measures.find((measure) => measure?.unit)?.unit, 1)
  const axis = { from: 0, to: Infinity, unit }
  const band = judgedBy && onScale(judgedBy, axis, title)
  const lines = heightsOf(teamLimits && onScale(teamLimits, axis, title))

  const readings = dated.map(({ figure }) => figure && onScale(figure, { ...axis, ...band }, title))
  const places = readings.map(placeOf)
  const heights = [...heightsOf(band), ...lines, ...places.map(({ value = 0 }) => value)]
  const highest = Math.max(0, ...heights) || Math.max(0, ...readings.flatMap(heightsOf)) || 1
  return {
    unit,
    points: dated.map(({ day, value, unit: givenUnit, figure, flag }, index) => {
      const text = withFlagSign(value, flag)
      const ownUnit = figure?.unit ?? givenUnit
      return {
        ...places[index],
        day,
        flag,
        tip: `${day}\n${text} ${unitText(ownUnit)}`.trim(),
        /** The text at a result's point. It includes the unit if that differs from the unit in the legend. */
        label: `${shortLabel(text)}\n${factorBetween(ownUnit, unit) === 1 ? '' : unitText(ownUnit)}`.trim(),
        alarming: !!flag && flag !== 'unclear',
      }
    }),
    /** The results that the chart leaves out, since their sheet has no readable date. */
    undated: results.filter(({ day }) => !day),
    band,
    lines,
    /** The top of the value axis, with room above the range and for results at the edge. */
    top:
      band || lines.length || places.some(({ value }) => value === undefined)
        ? roundTop((highest * 4) / 3)
        : undefined,
    rangeText: judgedBy && rangeText(judgedBy),
    limitsText: teamLimits && rangeText(teamLimits),
  }
}
