import { expect, test } from 'vitest'
import { withUnsentItem } from '@/common/edits/unsentForms'
import { readUnsentItems } from './unsentItems'

test('what was lost last stands first', async () => {
  for (const since of ['2025-03-09 09:00:00', '2025-03-10 08:00:00', '2025-03-09 10:00:00']) {
    const lost = withUnsentItem({ what: since, unsentNotice: { since } }, () => Promise.reject(new Error()))
    await expect(lost).rejects.toThrow()
  }
  const days = (await readUnsentItems()).map(({ since }) => since)
  expect(days).toEqual(['2025-03-10 08:00:00', '2025-03-09 10:00:00', '2025-03-09 09:00:00'])
})
