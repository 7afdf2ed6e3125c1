import { expect, test } from 'vitest'
import { colorOf, foldGenes, slicesOf } from './shares'

const counted = (counts: number[]) => counts.map((count, at) => ({ name: `n${at}`, count }))

test.each<[number[], string[], number[]]>([
  [[1, 3, 0], [], [75, 25]],
  [[1, 1, 1], [], [33.33, 33.33, 33.34]],
  [[4], [], [100]],
  [[5, 3, 1], ['n0'], [0, 75, 25]],
  [[1, 1, 1, 1], ['n3'], [33.33, 33.33, 33.34, 0]],
])('%j without %j has the shares %j', (counts, hidden, shares) => {
  expect(slicesOf(counted(counts), hidden).map(({ share }) => share)).toEqual(shares)
})

test.each([
  [[40, 20, 10, 8, 7, 6, 6, 3], 6],
  [[400, 300, 148, 100, 52], 4],
])('of %j the first %i carry a label', (counts, labelled) => {
  expect(slicesOf(counted(counts)).map(({ label }) => !!label)).toEqual(counts.map((_, at) => at < labelled))
})

test('more than ten genes are folded into nine and the rest', () => {
  const genes = counted([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])
  expect(foldGenes(genes).slice(8)).toEqual([
    { name: 'n3', count: 4 },
    { name: '其他', count: 6 },
  ])
  expect(foldGenes(genes.slice(2))).toEqual(genes.slice(2))
})

test('a value keeps its colour in another order, and no other takes it', () => {
  expect(['肺癌', '胃癌'].map((name) => colorOf('疾病种类', name))).toEqual([0, 1])
  expect(['胃癌', '肝癌', '肺癌'].map((name) => colorOf('疾病种类', name))).toEqual([1, 2, 0])
})
