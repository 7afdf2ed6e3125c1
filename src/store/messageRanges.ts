import { parseJson } from '@/common/json'
import { readMetaText, type GlobalControlConfig } from '@/common/server/metaData'
import { DEFAULT_RANGES, rangesFor, useStore } from './central'

/**
 * Replaces the doctor's choice of the chats that the tab 消息 lists by the server's, if that has a new version. Resolves
 * with whether it had; undefined if it can't be read.
 */
export async function adoptServerRanges() {
  const text = await readMetaText('PlatformCommonData')
  if (text === undefined) return undefined
  const config = text === '' ? {} : parseJson<GlobalControlConfig>(text)
  const ranges = config && (config.imListRangeConfig ?? DEFAULT_RANGES)
  const store = useStore()
  if (!ranges || ranges.version === store.imListRangeConfig.version) return false
  store.SET_IM_LIST_RANGE_CONFIG(rangesFor(store.userInfo, ranges))
  return true
}

/**
 * Makes the tab 消息 show the chats of all patients. The server's choice is adopted first, or the next visit to the tab
 * would replace this one by it. False if the server's can't be read.
 */
export async function showAllPatients() {
  if ((await adoptServerRanges()) === undefined) return false
  const store = useStore()
  store.SET_IM_LIST_RANGE_CONFIG({ ...store.imListRangeConfig, patientRange: 0 })
  return true
}
