import { bubbleChart } from '@/components/chart/options'
import type { ProStat } from './api'

const LARGEST_BUBBLE = 20

/**
 * The bubbles of the chart of patients' own reports. For each diagnosis and week: the share of patients who report it,
 * in a bubble sized within its own row.
 */
export const proSeries = (rows: ProStat[]) =>
  rows.flatMap(({ diagnosis = '', diagnosisTimeLine = [] }) => {
    if (!diagnosisTimeLine.length) return []
    const largest = Math.max(...diagnosisTimeLine.map((point) => point.matchTotalCount ?? 0))
    const points = diagnosisTimeLine.map(
      ({ timeValue, matchPatientCount = 0, definitePatientTotalCount: all, matchTotalCount = 0 }) => ({
        week: Number(timeValue),
        y: all ? Math.round((100 * matchPatientCount) / all) : 0,
        radius: largest && Math.trunc((matchTotalCount * LARGEST_BUBBLE) / largest),
      }),
    )
    return { name: diagnosis, points }
  })

export function proChart(series: ReturnType<typeof proSeries>) {
  const weeks = [...new Set(series.flatMap(({ points }) => points.map(({ week }) => week)))].sort(
    (a, b) => a - b,
  )
  return bubbleChart({
    categories: weeks.map((week) => `第${week}周`),
    series: series.map(({ name, points }) => ({
      name,
      points: points.map(({ week, ...point }) => ({ ...point, x: weeks.indexOf(week) })),
    })),
    visible: 5,
    rotateLabels: true,
    max: 100,
    unit: '%',
  })
}
