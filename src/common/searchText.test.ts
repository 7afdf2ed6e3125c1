import { expect, test } from 'vitest'
import { patientSearchTextOf, searchTextOf } from './searchText'

test.each([
  ['陈广白。', '陈广白'],
  [' 昂丹司琼，', '昂丹司琼'],
  ['138 0000 0001。', '13800000001'],
  ['138 0000', '1380000'],
  ['136-1111-0003', '13611110003'],
  ['+86 136–1111–0003', '13611110003'],
  ['１３６１１１１０００３', '13611110003'],
  ['杜远志？', '杜远志'],
  ['2.5 mg', '2.5 mg'],
  ['CA19-9', 'CA19-9'],
  ['3-5天', '3-5天'],
  ['2026-01-05', '2026-01-05'],
  ['010-88886666', '010-88886666'],
  ['王 芳', '王 芳'],
  ['。', ''],
])('"%s" looks for "%s"', (typed, sought) => expect(searchTextOf(typed)).toBe(sought))

test.each([
  ['王 芳', '王芳'],
  ['王　秀 英。', '王秀英'],
  ['欧阳 修', '欧阳修'],
  ['136-1111-0003', '13611110003'],
  ['肺癌 复查', '肺癌 复查'],
  ['住 3 床', '住 3 床'],
  ['Li Na', 'Li Na'],
])('among patients "%s" looks for "%s"', (typed, sought) => expect(patientSearchTextOf(typed)).toBe(sought))
