import { expect, test } from 'vitest'
import { numberFault, readTyped } from './numbers'

test.each([
  ['１２．５', '12.5'],
  ['0。5', '0.5'],
  ['1，200 元', '1200'],
  ['12 000', '12000'],
  ['0300.50', '300.5'],
  ['\u202d 12元\u202c', '12'],
  ['−3', '-3'],
  ['+3', '3'],
  ['￥199元/月', '199'],
  ['199/月', '199'],
  [' ', ''],
])('%j is read as %j', (typed, number) => {
  expect(readTyped(typed, '元/月')).toBe(number)
})

test.each([
  '1..5',
  '1/2',
  '½',
  '5²',
  '①',
  '1-2',
  '7-10',
  '1e3',
  '1,5',
  '0,125',
  '1 2',
  '2万',
  '2周',
  '3g',
  '.',
])('%j is no number, and stays', (typed) => {
  expect(readTyped(typed, 'mg')).toBe(typed)
  expect(numberFault({ label: '剂量', decimals: 2 }, typed)).toBe('剂量请只填一个数字')
})

test.each([
  ['0.0625', { decimals: 2 }, '剂量最多2位小数'],
  ['0.5', {}, '剂量请输入整数'],
  ['80.00', {}, undefined],
  ['-3', {}, '剂量不能小于0'],
  ['-3', { signed: true }, undefined],
  ['12345678901', {}, '剂量过大'],
  ['1000', { digits: 3 }, '剂量过大'],
  ['', {}, undefined],
])('%j in a field with %j: %s', (value, takes, fault) => {
  expect(numberFault({ label: '剂量', ...takes }, value)).toBe(fault)
})
