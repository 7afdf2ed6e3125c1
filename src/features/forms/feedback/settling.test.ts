import { expect, test } from 'vitest'
import { settlingQuestion } from './settling'

test('the question names each team once, and each patient with something severe', () => {
  const row = (name: string, teamName: string, grade?: number) => ({
    patientId: name,
    patient: { id: name, name },
    team: { teamName },
    grade,
  })
  const rows = [
    row('林半夏', '甲组', 3),
    row('石决明', '乙组', 2),
    row('林半夏', '甲组', 4),
    row('白玉竹', '甲组'),
  ]
  const ask = (shown: typeof rows) => settlingQuestion('忽略', shown, ({ grade = 0 }) => grade >= 3)
  expect(ask(rows)).toBe('忽略？对甲组、乙组所有医生生效。\n其中3级及以上：林半夏')
  expect(ask(rows.slice(1, 2))).toBe('忽略？对乙组所有医生生效。')
})
