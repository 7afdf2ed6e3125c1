import { expect, test } from 'vitest'
import { soughtWords } from './soughtWords'

test.each([
  ['陈广白。', '陈广白'],
  [' 昂丹司琼，', '昂丹司琼'],
  ['138 0000 0001。', '13800000001'],
  ['138 0000', '1380000'],
  ['杜远志？', '杜远志'],
  ['2.5 mg', '2.5 mg'],
  ['。', ''],
])('"%s" looks for "%s"', (typed, sought) => expect(soughtWords(typed)).toBe(sought))
