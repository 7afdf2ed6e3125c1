import { expect, it } from 'vitest'
import { parseAddress } from '@/runtime/address'
import { areasOf } from './dashboard/backlog'
import { addressOfPushedLink, addressOfTarget } from './targets'

it('a web address arrives whole, and a link to our own site is a route', () => {
  const src = 'https://news.example/a?b=1&c=50%'
  expect(parseAddress(addressOfTarget(src, '100%') ?? '').query).toEqual({ src, title: '100%' })
  expect(parseAddress(addressOfPushedLink(src, 'own.example')).query).toEqual({ src })
  expect(addressOfPushedLink('https://own.example/pages/news/list?id=1', 'own.example')).toBe(
    '/pages/news/list?id=1',
  )
})

it.each([
  [[0, 0, 4], [2, 0], 2],
  [[0, 3, 4], [1, 2], 1],
  [[0, 0, 0], [0, 1], 0],
])('daily counts %o show the tabs %o, and the heading opens tab %i', (counts, tabs, first) => {
  const dataTotalList = counts.map((count, at) => ({ count, sort: at + 1 }))
  const [area] = areasOf({ consultation: { backlogState: 'Filing' }, daily: { dataTotalList } })
  const tabOf = (address = '') => Number(parseAddress(address).query.current ?? 0)
  expect([area?.cells.map((cell) => tabOf(cell.address)), tabOf(area?.address)]).toEqual([tabs, first])
})
