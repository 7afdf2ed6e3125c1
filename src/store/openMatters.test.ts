import { expect, test } from 'vitest'
import { nameUntilAnswered } from './openForms'
import { readOpenMatters } from './openMatters'

test('what was lost last stands first', async () => {
  for (const since of ['2025-03-09 09:00:00', '2025-03-10 08:00:00', '2025-03-09 10:00:00']) {
    const lost = nameUntilAnswered({ what: since, since, to: '/pages/home' }, () =>
      Promise.reject(new Error()),
    )
    await expect(lost).rejects.toThrow()
  }
  const days = (await readOpenMatters()).map(({ since }) => since)
  expect(days).toEqual(['2025-03-10 08:00:00', '2025-03-09 10:00:00', '2025-03-09 09:00:00'])
})
