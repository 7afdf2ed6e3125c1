import type { Category } from '@/common/categories'
import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'

/** Who can use a template: a team, one doctor, or everyone on the platform. */
export type TemplateType = 'Team' | 'Personal' | 'Platform'

export interface ReplyTemplate {
  id: string
  templateType?: TemplateType
  teamId?: string
  createBy?: string
  /** "Scale" for a template that answers a filled form, otherwise "Normal". */
  templateFromType?: string
  contentType?: 'Text' | 'Voice'
  /** The title of a recording; a text has none. */
  title?: string
  /** The text, or the recording's address. */
  content?: string
  extData?: { pictureUrl?: string[]; voiceLength?: number }
  categoryIds?: string[]
  categoryList?: Category[]
  isSticky?: boolean
  useCount?: number
  createTime?: string
}

/** A reply template as a save sends it, with the other teams that get a copy. */
export interface TemplateModel extends Partial<ReplyTemplate> {
  enableSyncOtherTeam?: boolean
  syncOtherTeamIds?: string[]
  handleType?: string
}

export interface TemplateQuery extends Pick<
  ReplyTemplate,
  'templateType' | 'teamId' | 'createBy' | 'templateFromType' | 'categoryIds'
> {
  contentType?: string
  /** The text to search for. */
  title?: string
  scaleId?: string
  noCategoryStr?: 'true'
}

interface TemplateImport {
  /** Imports all templates that `useType`, `categoryIds` and `keywords` find, except those in `replyTemplateIds`. */
  allReplyTemplateId?: boolean
  useType?: TemplateType
  categoryIds?: string[]
  keywords?: string
  replyTemplateIds: string[]
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/reply-template/list': PagedCall<TemplateQuery, ReplyTemplate>
    '/reply-template/get': Call<{ id: string }, { data?: ReplyTemplate }>
    '/reply-template/add': Create<{ model: TemplateModel }>
    '/reply-template/update': Write<{ model: TemplateModel }>
    '/reply-template/delete': Write<{ idsList: string[]; handleType: 'Personal' | null }>
    '/orvenaReplyTemplate/import-replyTemplate': Create<TemplateImport>
    /** The transcript of the recording at the address `content`. */
    '/orvenaReplyTemplate/getVoiceText': Call<{ model: { content: string } }, { data?: { content?: string } }>
  }
}

/** A reply template as its list hands it on. `title` is the text, or the recording's address. */
export interface PickedTemplate {
  title?: string
  type?: 'Text' | 'Voice'
  extData?: { voiceLength?: number; pictureUrl?: string[] }
  voiceTitle?: string
}

/** A chat message on its way to the template editor. */
export interface MessageTemplate {
  contentType?: 'Text' | 'Voice'
  content?: string
  title?: string
  extData?: { pictureUrl?: string[]; voiceTime?: number }
}

declare module '@/common/storage' {
  interface StorageKeys {
    remind: PickedTemplate
    imTemplate: MessageTemplate
  }
}
