import { expect, test, vi } from 'vitest'
import { write } from '@/common/server/write'
import type { Screen } from '@/composables/useScreen'
import type { FormRecord } from '../api'
import { ignoreReports, newerReport } from './reports'

vi.mock('@/common/server/write')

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

test.each([
  [['a'], '忽略未成功，请稍后重试'],
  [['a', 'b'], '忽略未成功，请逐条处理'],
])('a yes that leaves one of %j to be dealt with is not believed', async (ids, told) => {
  vi.mocked(write).mockResolvedValue({ success: true } as never)
  const tellFailed = vi.fn()
  const ignore = (left: FormRecord[]) =>
    ignoreReports({ tellFailed } as unknown as Screen, reports, async () => left)
  const reports = ids.map((id) => report(id, '27 09:00'))
  expect(await ignore(reports.slice(-1))).toBe(false)
  expect(tellFailed).toHaveBeenCalledExactlyOnceWith(told)
  expect(await ignore([report('new', '28 09:00')])).toBe(true)
})
