import { expect, test } from 'vitest'
import { storage } from '@/common/storage'
import { isMuted, mute } from './evaluationReminder'

test('a mute holds for one patient and exactly thirty days, even over an unreadable map', () => {
  storage.set('QM-not-remind-time', '{broken')
  mute('a', 1000)
  mute('b', 5000)
  expect(isMuted('a', 1000 + 2_592_000_000)).toBe(true)
  expect(isMuted('a', 1001 + 2_592_000_000)).toBe(false)
  expect(isMuted('c', 1000)).toBe(false)
})
