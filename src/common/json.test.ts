import { expect, it } from 'vitest'
import { comparableJson, parseJson, parseServerJson } from './json'

it.each([
  ['{"name":"王\u202E秀英","age":54}', { name: '王秀英', age: 54 }],
  [String.raw`{"name":"\u202e王秀英\u2066"}`, { name: '王秀英' }],
  [String.raw`{"path":"C:\\u202e"}`, { path: String.raw`C:\u202e` }],
  ['null', undefined],
  ['{', undefined],
])('%j is read as %j', (text, value) => expect(parseJson(text)).toEqual(value))

it('the server’s JSON has no nulls, and neither times nor amounts as text', () => {
  const text =
    '{"total":"1","list":[{"createTimestamps":"1700000000000","timeStamp":"17","account":"62","unreadCount":"3","servicePrice":"70.00","name":null}]}'
  const row = { createTimestamps: 1.7e12, timeStamp: '17', account: '62', unreadCount: 3, servicePrice: 70 }
  expect(parseServerJson(text)).toStrictEqual({ total: 1, list: [row] })
})

it('records with the same fields are equal, in whatever order the fields come', () => {
  const [one, other] = [
    { name: '王秀英', at: [{ dose: 5, unit: 'mg' }], remark: ' 餐后\n多饮水 ', tree: '{"a":1,"b":2}' },
    { tree: '{"b": 2, "a": 1}', remark: '餐后\r\n多饮水', at: [{ unit: 'mg', dose: '5' }], name: '王秀英' },
  ]
  expect(comparableJson(one)).toBe(comparableJson(other))
  expect(comparableJson([1, 2])).not.toBe(comparableJson([2, 1]))
})
