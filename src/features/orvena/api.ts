import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { StoredAnswer } from '@/features/answers/answer'

/** Whether a template is in use. "Pending": it has never been enabled. */
export type TemplateState = 'Pending' | 'Enable' | 'Disable'

/** An answer that the chat suggests when a patient asks its question. */
export interface OrvenaReplyTemplate extends StoredAnswer {
  id: string
  /** The question. An imported template may have none. */
  title?: string
  isValid?: TemplateState
  templateType?: string
  templateFromType?: string
  /** How often the template was used. */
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
  /** Whether all teams on offer use the template. `teamIdList` then holds those left out. */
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

/** The teams in which the doctor wants to enable a template. */
export interface TickedTeams {
  /** Whether the box "全选" is ticked. */
  checkedAll: boolean
  /** Whether all teams are meant except `teamIds`. Otherwise only `teamIds` are. */
  unCheckedAll: boolean
  teamIds: string[]
}

declare module '@/common/storage' {
  interface StorageKeys {
    teamIds: TickedTeams
  }
}
