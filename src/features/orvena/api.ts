import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { StoredAnswer } from '@/features/answers/answer'

/** "Pending" has never been enabled. */
export type TemplateState = 'Pending' | 'Enable' | 'Disable'

/** An answer that the chat suggests when a patient asks its question. */
export interface OrvenaReplyTemplate extends StoredAnswer {
  id: string
  /** The question. An imported template may have none. */
  title?: string
  isValid?: TemplateState
  templateType?: string
  templateFromType?: string
  /** How often it was used. */
  userCunt?: number
}

/** One team's use of a template. */
export interface OrvenaReplyTemplateTeam {
  id: string
  teamId: string
  teamName?: string
  selected?: boolean
  isValid?: TemplateState
  userCunt?: number
}

export interface TemplateFilter {
  keywords: string
  isValid: TemplateState | ''
}

interface TeamAssignment {
  templateId: string
  isValid?: string
  /** Every team on offer; `teamIdList` then holds those left out. */
  allTeam: boolean
  teamIdList: string[]
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/orvenaReplyTemplate/list': PagedCall<TemplateFilter, OrvenaReplyTemplate>
    '/orvenaReplyTemplate/get': Call<{ id: string }, { data?: OrvenaReplyTemplate }>
    '/orvenaReplyTemplate/add': Create<{ model: Omit<OrvenaReplyTemplate, 'id'> }>
    '/orvenaReplyTemplate/update': Write<{ model: OrvenaReplyTemplate }>
    '/orvenaReplyTemplate/update-valid': Write<{ model: { id: string; isValid: TemplateState } }>
    '/orvenaReplyTemplateTeam/list': PagedCall<{ templateId: string }, OrvenaReplyTemplateTeam>
    '/orvenaReplyTemplateTeam/select-list': PagedCall<{ templateId: string }, OrvenaReplyTemplateTeam>
    '/orvenaReplyTemplateTeam/add': Write<{ model: TeamAssignment }>
  }
}

export interface TickedTeams {
  /** The box "全选" is ticked. */
  checkedAll: boolean
  /** Every team is meant except `teamIds`. */
  unCheckedAll: boolean
  teamIds: string[]
}

declare module '@/common/storage' {
  interface StorageKeys {
    teamIds: TickedTeams
  }
}
