import { expect, test } from 'vitest'
import { fromHit, highlightRuns, type HighlightMode } from './highlight'

test.each<[HighlightMode, string, string, string]>([
  ['character', '肺癌随访', '访 随', '肺癌[随访]'],
  ['character', 'C34.3', 'c 34', '[C34].[3]'],
  ['character', 'a-b]', '-]', 'a[-]b[]]'],
  ['character', '肺癌', ' ', '肺癌'],
  ['match', 'car-T 与 Car', 'CAR', '[car]-T 与 [Car]'],
  ['match', 'aab a+b (', 'a+b (', 'aab [a+b (]'],
  ['match', '肺癌', '', '肺癌'],
  ['typed', 'car-T', 'CAR', '[CAR]-T'],
  ['first', '头痛与腹痛', '痛', '头[痛]与腹痛'],
  ['first', '头痛', '咳', '头痛'],
])('by %s, "%s" under "%s"', (by, text, keyword, drawn) => {
  const runs = highlightRuns(text, keyword, by)
  expect(runs.map((run) => (run.hit ? `[${run.text}]` : run.text)).join('')).toBe(drawn)
})

test.each([
  ['今天早上复查了血常规', '复查', '今天早上复查了血常规'],
  ['昨天夜里睡得不好，今天早上复查了血常规', '复查', '…今天早上复查了血常规'],
  ['白细胞低，医生说下周复查CT，再复查CT', 'ct', '…下周复查CT，再复查CT'],
  ['昨天夜里睡得不好😀好一些', '好一', '…得不好😀好一些'],
  ['昨天夜里睡得不好，今天早上', '', '昨天夜里睡得不好，今天早上'],
])('"%s" begins near "%s"', (text, keyword, shown) => {
  expect(fromHit(text, keyword)).toBe(shown)
})
