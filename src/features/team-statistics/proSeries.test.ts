import { expect, test } from 'vitest'
import { proChart, proSeries } from './proSeries'

const week = (matchPatientCount: number, definitePatientTotalCount: number, matchTotalCount: number) => ({
  timeValue: 1,
  matchPatientCount,
  definitePatientTotalCount,
  matchTotalCount,
})

test('shares are whole percentages, and bubbles are sized within their own row', () => {
  const series = proSeries([
    { diagnosis: '乏力', diagnosisTimeLine: [week(3, 7, 30), week(57, 200, 10)] },
    { diagnosis: '发热', diagnosisTimeLine: [] },
    { diagnosis: '皮疹', diagnosisTimeLine: [week(0, 0, 0)] },
  ])
  expect(series).toMatchObject([
    {
      name: '乏力',
      points: [
        { y: 43, radius: 20 },
        { y: 29, radius: 6 },
      ],
    },
    { name: '皮疹', points: [{ y: 0, radius: 0 }] },
  ])
})

test('ten diagnoses have ten colours, and not only ten strengths', () => {
  const colors = [proChart([]).color].flat().map((color) => String(color).slice(0, '#rrggbb'.length))
  expect(new Set(colors).size).toBe(10)
})
