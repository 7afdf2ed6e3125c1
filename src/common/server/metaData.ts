import { parseJson } from '../json'
import type { Call, PagedCall } from './endpoints'
import { ignoreNetworkError, request } from './httpClient'

/** A group of the permissions that a team's members can be given, as the form shows them. */
export interface PermissionGroup {
  title?: string
  children?: { name?: string; value: string; desc?: string; minWidth?: number; default?: boolean }[]
}

/** Which chats the tab 消息 lists. */
export interface ImListRangeConfig {
  /** The chats by status: 0 all, 1 unread, 2 with unread messages of patients, 3 read. */
  imRange: number
  /** The chats by patient: 0 of all patients, 1 of those whom the user supervises. */
  patientRange: number
  version: number
}

/** The settings that the server keeps for the whole platform. */
export interface GlobalControlConfig {
  kycControl?: boolean
  isPersonalIncomeApp?: boolean
  businessType?: { label: string; value: string }[]
  teamUserPermission?: PermissionGroup[]
  gpt?: { show?: boolean; text?: string; url?: string }
  imListRangeConfig?: ImListRangeConfig
}

/** The codes of the server's settings that are the text of a page, written as markup. */
export type MetaText =
  | 'AboutUs'
  | 'Cancellation'
  | 'Examples'
  | 'FollowUpIntro'
  | 'FollowUpReplyTimeSetting'
  | 'PhysicianAboutUs'
  | 'PhysicianPrivacyPolicy'
  | 'PhysicianUserAgreement'
  | 'RuleDescription'
  | 'platformServiceChargeAnnouncement'

/** The server's settings by code. A feature adds its own with `declare module '@/common/server/metaData'`. */
export interface MetaData extends Record<MetaText, string> {
  PlatformCommonData: GlobalControlConfig
}

export interface MetaDataRow {
  dataValues?: string
}

interface MetaDataFilter {
  isEnableBloodIndex?: boolean
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/meta-data/list': PagedCall<{ dataCode: string } & MetaDataFilter, MetaDataRow>
    '/meta-data/array/get': Call<{ code: keyof MetaData }, { data?: string[] }>
    '/meta-data/get': Call<{ code: string }, { data?: MetaDataRow }>
  }
}

interface Reading {
  /**
   * The call that reads the setting. The server offers some settings only through `/meta-data/get`, and not in the
   * list.
   */
  via?: 'list' | 'get'
  filter?: MetaDataFilter
  /** How many rows are asked for; only the first is read. */
  size?: number
}

async function fetchRow(code: keyof MetaData, { via = 'list', filter, size = 1 }: Reading) {
  if (via === 'get') {
    const reply = await request('/meta-data/get', { code })
    // The reply of a server that has no such setting lacks `data`.
    return reply.success ? (reply.data ?? {}) : undefined
  }
  const reply = await request('/meta-data/list', { page: 1, size, query: { dataCode: code, ...filter } })
  return reply.success ? reply.list?.[0] : undefined
}

/** Reads a setting as the text that the server keeps; undefined when it cannot be had. Never rejects. */
export async function readMetaText(code: keyof MetaData, reading: Reading = {}) {
  const row = await fetchRow(code, reading).catch(ignoreNetworkError)
  return row ? (row.dataValues ?? '') : undefined
}

/** Reads a setting that is JSON; undefined when it cannot be had, is empty or does not parse. Never rejects. */
export async function readMetaData<Code extends keyof MetaData>(code: Code, reading?: Reading) {
  return parseJson<MetaData[Code]>(await readMetaText(code, reading))
}
