import { expect, it } from 'vitest'
import { parseAddress } from '@/runtime/address'
import { areasOf } from './dashboard/backlog'
import { addressOfPushedLink } from './targets'

it.each([
  ['https://news.example/a?b=1&c=50%'],
  ['https://own.example/activity.html'],
  ['https://own.example/pages/news/list?id=1', '/pages/news/list?id=1'],
  ['https://own.example/#/pages/news/list?id=1', '/pages/news/list?id=1'],
  ['https://own.example/pages/webview?src=https%3A%2F%2Fa.example&title=A', 'https://a.example'],
])('the pushed link %s leads to %s', (link, src = link) => {
  expect(parseAddress(addressOfPushedLink(link, 'own.example') ?? '').query).toEqual({ src })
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
