import { parseJson } from '@/common/json'
import { readMetaText, type GlobalControlConfig, type ImListRangeConfig } from '@/common/server/metaData'
import { DEFAULT_RANGES, useStore } from '@/store/central'
import type { RoomListQuery } from '../api'

/** The two filters of the message tab. An option's value is its place. */
export const RANGE_TABS = [
  { field: 'imRange', name: '消息状态', options: ['全部', '未读', '患者消息未读'] },
  { field: 'patientRange', name: '患者范围', options: ['全部', '我主管的'] },
] as const

const STATUS_FIELDS = [{}, { unRead: true }, { unRead: true, patientMsgUnRead: true }, { unRead: false }]

export const rangeQuery = ({ imRange, patientRange }: ImListRangeConfig): RoomListQuery => ({
  allTeam: patientRange === 0,
  ...STATUS_FIELDS[imRange],
})

/**
 * The server's ranges replace the doctor's choice whenever their version is another one. Resolves with whether they did.
 */
export async function adoptServerRanges() {
  const text = await readMetaText('PlatformCommonData')
  const config = text === '' ? {} : parseJson<GlobalControlConfig>(text)
  const ranges = config && (config.imListRangeConfig ?? DEFAULT_RANGES)
  const store = useStore()
  if (!ranges || ranges.version === store.imListRangeConfig.version) return false
  store.SET_IM_LIST_RANGE_CONFIG(ranges)
  return true
}
