import { expect, test } from 'vitest'
import type { FormRecord } from '../api'
import { newerReport } from './reports'

const report = (id: string, completionTime: string, rest?: Partial<FormRecord>): FormRecord => ({
  id,
  formId: 'diarrhoea',
  completionTime: `2025-12-${completionTime}:00`,
  ...rest,
})

test('only a valid report of the same form overtakes an earlier one, the last of several', () => {
  const first = report('first', '27 09:00')
  const others = [
    report('before', '26 09:00'),
    first,
    report('second', '28 08:10', { reply: '请停药' }),
    report('invalid', '30 08:10', { isValid: false }),
    report('rash', '30 08:10', { formId: 'rash' }),
  ]
  expect(newerReport(first, others)?.id).toBe('second')
  const third = { ...report('third', ''), completionTime: undefined, createTimestamp: Date.UTC(2025, 11, 29) }
  expect(newerReport(first, [...others, third])?.id).toBe('third')
  expect(newerReport(third, others)).toBeUndefined()
})
