import { expect, test } from 'vitest'
import { distinctColleagueName } from './namesakes'

const su = { name: '苏婉清', departmentName: '肿瘤科', positionName: '主治医师', careSiteName: '东区医院' }

test.each([
  ['苏婉清', []],
  ['苏婉清', [{ ...su, name: '苏婉' }]],
  ['苏婉清（肿瘤科）', [{ ...su, departmentName: '内科', positionName: '主任医师' }]],
  ['苏婉清（肿瘤科）', [{ name: '苏婉清\u200b' }]],
  ['苏婉清（主治医师）', [{ ...su, positionName: '主任医师' }]],
  ['苏婉清（东区医院）', [{ ...su, careSiteName: '西区医院' }]],
  [
    '苏婉清（肿瘤科，主治医师）',
    [
      { ...su, positionName: '护师' },
      { ...su, departmentName: '内科' },
    ],
  ],
])('a colleague is called %s among %j', (name, others) => {
  expect(distinctColleagueName(su, [su, ...others])).toBe(name)
})

test('who lacks the fact that others have is told apart by the next one', () => {
  const other = { name: '苏婉清', positionName: '护师' }
  expect(distinctColleagueName(other, [su, other])).toBe('苏婉清（护师）')
})
