import { describe, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import type { Paging } from '@/common/server/endpoints'
import { NetworkError } from '@/common/server/httpClient'
import { usePaging, type PageReply } from './usePagedList'

type Row = { id: number }
const rowsUpTo = (count: number) => Array.from({ length: count }, (_, id) => ({ id }))

function pageOf(all: Row[], page: number, size: number): PageReply<Row> {
  const total = { page, size, total: all.length, total_page: Math.ceil(all.length / size) }
  const list = all.slice((page - 1) * size, page * size)
  return { success: true, list, total, next_page: page < total.total_page }
}

const listOver = (fetchPage: (page: number, size: number) => Promise<PageReply<Row>>) =>
  effectScope().run(() =>
    usePaging(
      () => true,
      (_, page, size) => fetchPage(page, size),
      { size: 3, immediate: false },
    ),
  )!

describe('a paged list', () => {
  it.each([1, 3, 4])('skips nothing after %i rows were removed', async (count) => {
    const all = rowsUpTo(11)
    const list = listOver(async (page, size) => pageOf(all, page, size))
    await list.reload()
    await list.loadMore()
    all.splice(1, count).forEach(list.remove)
    while (!list.finished) await list.loadMore()
    expect(list.rows).toEqual(all)
    expect(list.total).toBe(all.length)
  })

  it.each<[string, (all: Row[]) => unknown]>([
    ['left', (all) => all.splice(0, 2)],
    ['come', (all) => all.unshift({ id: 11 })],
  ])('skips nothing once rows have %s elsewhere', async (_, change) => {
    const all = rowsUpTo(11)
    const list = listOver(async (page, size) => pageOf(all, page, size))
    await list.reload()
    await list.loadMore()
    change(all)
    await list.loadMore()
    expect(list.rows).toEqual(all.slice(0, 9))
    while (!list.finished) await list.loadMore()
    expect(list.rows).toEqual(all)
  })

  it.each([1, 5])('skips nothing after it was asked for %i rows at first', async (count) => {
    const all = rowsUpTo(11)
    const list = listOver(async (page, size) => pageOf(all, page, size))
    await list.loadFirst(count)
    while (!list.finished) await list.loadMore()
    expect(list.rows).toEqual(all)
  })

  it('reads all, unless it is reloaded meanwhile', async () => {
    const list = listOver(async (page, size) => pageOf(rowsUpTo(450), page, size))
    await list.reload()
    expect([await list.readAll(), list.rows.length, list.finished]).toEqual([true, 450, true])
    await list.reload()
    const all = list.readAll()
    await list.reload()
    expect([await all, list.rows.length]).toEqual([false, 3])
  })

  it('reads all anew, also those who stand elsewhere by now or have just come', async () => {
    const all = rowsUpTo(8)
    const list = listOver(async (page, size) => pageOf(all, page, size))
    await list.reload()
    all.splice(0, 1)
    all.push({ id: 8 }, { id: 9 })
    expect([await list.readAll(), list.rows]).toEqual([true, all])
  })

  it('reads a row anew, wherever it is in the list, and gives nothing for one that has gone', async () => {
    const all = rowsUpTo(450)
    const fetchPage = vi.fn(async (page: number, size: number) => pageOf(all, page, size))
    const list = listOver(fetchPage)
    expect([await list.read({ id: 449 }), await list.read({ id: 450 })]).toEqual([{ id: 449 }, undefined])
    expect(fetchPage).toHaveBeenCalledTimes(6)
  })

  it('reads all from a server that gives only small pages, though a row leaves meanwhile', async () => {
    const all = rowsUpTo(11)
    const list = listOver(async (page, size) => {
      if (page === 3 && all.length === 11) all.splice(0, 1)
      return pageOf(all, page, Math.min(size, 4))
    })
    await list.reload()
    expect([await list.readAll(), list.rows]).toEqual([true, all])
  })

  it('keeps its rows, and skips none of the next, with a server that gives only small pages', async () => {
    const all = rowsUpTo(20)
    const list = listOver(async (page, size) => pageOf(all, page, Math.min(size, 4)))
    await list.reload()
    while (list.rows.length < 9) await list.loadMore()
    await list.refresh()
    expect(list.rows.length).toBeGreaterThanOrEqual(9)
    while (!list.finished) await list.loadMore()
    expect(list.rows).toEqual(all)
  })

  it('shows as many rows after a refresh as before, though some of each page have gone', async () => {
    const list = listOver(async (page, size) => {
      const reply = pageOf(rowsUpTo(90), page, size)
      return { ...reply, list: reply.list!.filter(({ id }) => id % 3) }
    })
    await list.reload()
    await list.loadMore()
    await list.refresh()
    await list.refresh()
    expect(list.rows).toHaveLength(4)
  })

  it('shows no row twice that has moved to the next page of a list without a count', async () => {
    const all = rowsUpTo(8)
    const list = listOver(async (page, size) => {
      const reply = { ...pageOf(all, page, Math.min(size, 4)), total: undefined }
      if (page === 1) all.unshift({ id: all.length })
      return reply
    })
    await list.reload()
    await list.readAll()
    expect(new Set(list.rows.map(({ id }) => id)).size).toBe(list.rows.length)
  })

  it('skips nothing where each page is made of several of the server', async () => {
    const all = rowsUpTo(40)
    const list = listOver(async (page, size) => pageOf(all, page, size * 2))
    await list.reload()
    await list.loadMore()
    await list.refresh()
    while (!list.finished) await list.loadMore()
    expect(list.rows).toEqual(all)
  })

  it('gives up reading all of a list that grows with every page', async () => {
    const all = rowsUpTo(11)
    const list = listOver(async (page, size) => {
      all.push({ id: all.length })
      return pageOf(all, page, Math.min(size, 4))
    })
    await list.reload()
    expect(await list.readAll()).toBe(false)
  })

  it.each<[string, Partial<Paging>, Partial<Paging>]>([
    ['has the count only on its first page', {}, { total: 0 }],
    ['has no count', { total: undefined }, { total: undefined }],
  ])('asks for each page once if the server %s', async (_, first, later) => {
    const all = rowsUpTo(11)
    const pages: number[] = []
    const list = listOver(async (page, size) => {
      pages.push(page)
      const reply = pageOf(all, page, size)
      return { ...reply, total: Object.assign(reply.total!, page > 1 ? later : first) }
    })
    await list.reload()
    while (!list.finished && pages.length < 9) await list.loadMore()
    expect(list).toMatchObject({ rows: all, total: 11, failed: false })
    expect(pages).toEqual([1, 2, 3, 4])
    expect([await list.readAll(), list.rows]).toEqual([true, all])
  })

  it('goes on after a page whose rows have all gone, but never past the last one', async () => {
    const gone = (page: number) => page !== 3
    const list = listOver(async (page, size) => {
      const reply = pageOf(rowsUpTo(11), page, size)
      return gone(page) ? { ...reply, list: [] } : reply
    })
    await list.reload()
    expect(list.rows.map(({ id }) => id)).toEqual([6, 7, 8])
    await list.loadMore()
    expect(list).toMatchObject({ finished: true, failed: false })

    const endless = listOver(async () => ({ success: true, list: [], next_page: true }))
    await endless.reload()
    expect(endless).toMatchObject({ empty: true, failed: false })
  })

  it.each([{ next_page: false }, { next_page: undefined }, { total: undefined }])(
    'ends with the last row also if the server sends %o on every page',
    async (always) => {
      const list = listOver(async (page, size) => ({ ...pageOf(rowsUpTo(8), page, size), ...always }))
      await list.reload()
      while (!list.finished) await list.loadMore()
      expect(list.rows).toHaveLength(8)
    },
  )

  it('drops a reply that a newer request has overtaken', async () => {
    const answers: Array<(reply: PageReply<Row>) => void> = []
    const list = listOver(() => new Promise((answer) => answers.push(answer)))
    const loads = [list.reload(), list.reload()]
    answers[1]?.(pageOf(rowsUpTo(1), 1, 3))
    answers[0]?.(pageOf(rowsUpTo(3), 1, 3))
    await Promise.all(loads)
    expect(list.rows).toHaveLength(1)
  })

  it('drops its rows when the query changes, and asks once', async () => {
    const query = ref('a')
    const fetchPage = vi.fn(async (text: string) => ({ success: text !== 'b', list: rowsUpTo(3) }))
    const list = effectScope().run(() => usePaging(() => query.value, fetchPage))!
    await vi.waitFor(() => expect(list.rows).toHaveLength(3))
    query.value = 'b'
    await list.reload()
    expect(list).toMatchObject({ rows: [], failed: true, loading: false })
    query.value = ''
    await nextTick()
    expect(list).toMatchObject({ rows: [], failed: false, empty: true })
    expect(fetchPage).toHaveBeenCalledTimes(2)
  })

  it('keeps its rows through a failure, goes on from there and refreshes all that is shown', async () => {
    let offline = false
    const list = listOver(async (page, size) => {
      if (offline) throw new NetworkError()
      return pageOf(rowsUpTo(9), page, size)
    })
    await list.reload()
    offline = true
    await list.loadMore()
    expect(list).toMatchObject({ rows: rowsUpTo(3), failed: true, loading: false })
    offline = false
    await list.loadMore()
    await list.refresh()
    expect(list).toMatchObject({ rows: rowsUpTo(6), failed: false, finished: false })
  })
})
