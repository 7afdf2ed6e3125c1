import { expect, test } from 'vitest'
import { isDigits, plainNumber, readDigits } from './digits'

test.each([
  ['１３８ 0000-0001', '13800000001', true],
  ['\u202d+86 138 0000 0001\u202c', '13800000001', true],
  ['138000000012', '138000000012', false],
  ['1380000000a', '1380000000a', false],
  ['1380000000①', '1380000000①', false],
])('%j is read as %j', (typed, digits, isPhone) => {
  expect(readDigits(typed, 11)).toBe(digits)
  expect(isDigits(digits, 11)).toBe(isPhone)
})

test('a card that begins like a phone number keeps all its digits', () => {
  expect(readDigits('8613 8000 00001', 19)).toBe('8613800000001')
})

test.each([
  ['１１０１０１ 19550312 201x', '11010119550312201X'],
  ['\u202d+86 136-1111-0003\u202c', '13611110003'],
  ['010－8888 6666', '010-88886666'],
  ['e1234 5678', 'e12345678'],
])('%j goes out as %j', (typed, number) => expect(plainNumber(typed)).toBe(number))
