import { expect, test } from 'vitest'
import { storeForm } from '@/common/edits/storedForms'
import { readUnsentItems } from './unsentItems'

test('the newest unsent item is listed first', async () => {
  for (const since of ['2025-03-09 09:00:00', '2025-03-10 08:00:00', '2025-03-09 10:00:00'])
    storeForm(since, { unsaved: {}, since, submitted: { what: '意见反馈', since, to: '' } })
  const days = (await readUnsentItems()).map(({ since }) => since)
  expect(days).toEqual(['2025-03-10 08:00:00', '2025-03-09 10:00:00', '2025-03-09 09:00:00'])
})
