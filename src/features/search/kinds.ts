import type { ServerSearchType } from './api'

interface SearchKind {
  title: string
  searchType: ServerSearchType
  emptyName: string
}

const KINDS = {
  date: { title: '日期', searchType: '', emptyName: 'empty_file' },
  file: { title: '文件', searchType: 'File', emptyName: 'empty_file' },
  link: { title: '链接', searchType: 'RefUrl', emptyName: 'empty_link' },
  group: { title: '通知', searchType: 'Notice', emptyName: 'empty_notice' },
} satisfies Record<string, SearchKind>

const ANY: SearchKind = { title: '内容', searchType: '', emptyName: 'empty_message' }

/** The kind of search that `searchType` in a page's address names. */
export const searchKindOf = (name = ''): SearchKind =>
  Object.hasOwn(KINDS, name) ? KINDS[name as keyof typeof KINDS] : ANY

export const PAGE_SIZE = 20
export const TYPING_PAUSE = 800
