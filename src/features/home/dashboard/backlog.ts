import { linkTo } from '@/urls/links'
import type { Backlog, CountEntry } from '../api'

export type AreaKind = keyof Backlog

/** One area of the to-do block, with where its heading and each of its cells lead. */
export interface TodoGroup {
  kind: AreaKind
  name: string
  event: string
  total: number
  address: string
  cells: { name?: string; count: number; address: string }[]
}

const AREAS = {
  consultation: { name: '问诊管理', event: 'doc_home_task_inquiry', route: 'pages/home/consultation' },
  daily: { name: '日常管理', event: 'doc_home_task_daily', route: 'pages/home/daily' },
  project: { name: '科研管理', event: 'doc_home_task_research', route: 'pages/home/research' },
} as const satisfies Record<AreaKind, object>

/** The two kinds of daily to-dos that fit into the card. Those with open to-dos come first. */
const busiestTwo = (entries: CountEntry[]) =>
  [...entries]
    .sort((a, b) => Number(!a.count) - Number(!b.count) || (a.sort ?? 0) - (b.sort ?? 0))
    .slice(0, 2)

const tabOf = (entry?: CountEntry) => (entry?.sort ?? 1) - 1

function areaOf(kind: AreaKind, backlog: Backlog): TodoGroup[] {
  if (!backlog[kind]) return []
  const { name, event, route } = AREAS[kind]
  const { totalCount = 0, dataTotalList = [] } = backlog[kind]
  const entries = kind === 'daily' ? busiestTwo(dataTotalList) : dataTotalList
  const busy = entries.slice(0, 2).findIndex((entry) => entry.count)
  const firstTab = { consultation: Math.max(busy, 0), daily: tabOf(entries[busy]), project: 0 }[kind]
  const cells = entries.map((entry, position) => ({
    name: entry.name,
    count: entry.count ?? 0,
    address: linkTo(route, { current: kind === 'project' ? position : tabOf(entry) || undefined }),
  }))
  return [{ kind, name, event, total: totalCount, address: linkTo(route, { current: firstTab }), cells }]
}

/** The areas of the to-do block, without those that are closed to the doctor or have no counts. */
export const areasOf = (backlog: Backlog = {}) => [
  ...(backlog.consultation?.backlogState === 'Default' ? areaOf('consultation', backlog) : []),
  ...areaOf('daily', backlog),
  ...areaOf('project', backlog),
]

const INVITATIONS = {
  Default: undefined,
  Activate: { text: '开通问诊服务，\n患者管理更进一步', button: '立即开通' },
  Filing: { text: '完成设置，开启接诊', button: '去开通' },
}

/** The invitation that shows instead of the inquiry counts while the inquiry service is not open. */
export const invitationOf = (backlog?: Backlog) =>
  INVITATIONS[backlog?.consultation?.backlogState ?? 'Default']
