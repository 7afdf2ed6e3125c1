import { expect, test } from 'vitest'
import { settlingQuestion } from './settling'

test('the question names each patient with something severe once, and is left out if there is none', () => {
  const row = (name: string, grade?: number) => ({ patientId: name, patient: { id: name, name }, grade })
  const rows = [row('林半夏', 3), row('石决明', 2), row('林半夏', 4), row('白玉竹')]
  const ask = (shown: typeof rows) => settlingQuestion('忽略', shown, ({ grade = 0 }) => grade >= 3)
  expect(ask(rows)).toBe('忽略？\n其中3级及以上：林半夏')
  expect(ask(rows.slice(1, 2))).toBeUndefined()
})
