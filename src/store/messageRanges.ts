import { parseJson } from '@/common/json'
import { readMetaText, type GlobalControlConfig } from '@/common/server/metaData'
import { DEFAULT_RANGES, useStore } from './central'

/**
 * The server's ranges replace the doctor's choice whenever their version is another one. Resolves with whether they did;
 * undefined if they can't be had.
 */
export async function adoptServerRanges() {
  const text = await readMetaText('PlatformCommonData')
  if (text === undefined) return undefined
  const config = text === '' ? {} : parseJson<GlobalControlConfig>(text)
  const ranges = config && (config.imListRangeConfig ?? DEFAULT_RANGES)
  const store = useStore()
  if (!ranges || ranges.version === store.imListRangeConfig.version) return false
  store.SET_IM_LIST_RANGE_CONFIG(ranges)
  return true
}

/**
 * 消息 shows all patients from now on. The server's ranges are taken over first, or the first look at 消息 would replace
 * this choice with them. False if they can't be had.
 */
export async function showAllPatients() {
  if ((await adoptServerRanges()) === undefined) return false
  const store = useStore()
  store.SET_IM_LIST_RANGE_CONFIG({ ...store.imListRangeConfig, patientRange: 0 })
  return true
}
