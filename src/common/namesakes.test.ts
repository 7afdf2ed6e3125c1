import { expect, test } from 'vitest'
import { distinctColleagueName } from './namesakes'

const su = { name: '苏婉清', departmentName: '肿瘤科', positionName: '主治医师' }

test.each([
  ['苏婉清', []],
  ['苏婉清', [{ ...su, name: '苏婉' }]],
  ['苏婉清（肿瘤科，主治医师）', [{ ...su, departmentName: '内科' }]],
  ['苏婉清（肿瘤科，主治医师）', [{ name: '苏婉清' }]],
])('a colleague is called %s among %j', (name, others) => {
  expect(distinctColleagueName(su, [su, ...others])).toBe(name)
})

test('a colleague without department and title has only a name', () => {
  const other = { name: '苏婉清' }
  expect(distinctColleagueName(other, [su, other])).toBe('苏婉清')
})
