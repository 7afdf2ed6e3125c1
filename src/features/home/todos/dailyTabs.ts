import { request } from '@/common/server/httpClient'
import type { PageReply } from '@/composables/usePagedList'
import type { DailyKind, DailyTodo } from './api'
import { checkLines, evaluationLines, planLines, type CardLines } from './cardLines'
import type { BoardTab } from './useTodoBoard'

interface DailyTab extends BoardTab {
  kind: DailyKind
  fetch(paging: { page: number; size: number }, teamIds: string[]): Promise<PageReply<DailyTodo>>
  lines(row: DailyTodo): CardLines
}

export const DAILY_TABS: [DailyTab, ...DailyTab[]] = [
  {
    kind: 'evaluation',
    name: '疗效评价',
    event: 'doc_home_daily_evaluation',
    fetch: (paging, teamIdList) =>
      request('/bi/patientEvaluation/evaluationMissing', { ...paging, query: { teamIdList } }),
    lines: evaluationLines,
  },
  {
    kind: 'managementPlan',
    name: '管理计划',
    event: 'doc_home_daily_management',
    fetch: (paging, teamIdList) => request('/app/home/managementPlan', { ...paging, query: { teamIdList } }),
    lines: planLines,
  },
  {
    kind: 'dataInspect',
    name: '数据核查',
    event: 'doc_home_daily_data',
    fetch: (paging, teamList) =>
      request('/mp/rulingRecord/pc/page', {
        ...paging,
        query: { teamList, timeType: 'SixMonth', status: 'Wait' },
      }),
    lines: checkLines,
  },
]
