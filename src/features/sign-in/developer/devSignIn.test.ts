import { expect, test } from 'vitest'
import { maskedToken, scannedSignIn } from './devSignIn'

test.each([
  ['x?token=ab==&user_id=7&is_mock=1&ENV=uat', { token: 'ab==', userId: '7', isMock: '1', env: 'UAT' }],
  ['x?token=ab&user_id=7&ENV=moon', { token: 'ab', userId: '7' }],
  ['x?token=ab', undefined],
  ['x?token=&user_id=7', undefined],
  ['plain text', undefined],
])('the scanned code %s', (text, signIn) => {
  expect(scannedSignIn(text)).toEqual(signIn)
})

test('a masked token shows only the end of a long one', () => {
  expect([undefined, 'short', '0123456789abcdef'].map(maskedToken)).toEqual(['', '********', '********cdef'])
})
