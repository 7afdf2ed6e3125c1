import { parseJson } from '@/common/json'
import { readMetaText, type GlobalControlConfig } from '@/common/server/metaData'
import { DEFAULT_RANGES, useStore } from './central'

/**
 * Replaces the doctor's choice by the server's ranges if their version is new. Resolves with whether that was so;
 * undefined if the ranges can't be read.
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
 * Makes 消息 show all patients. The server's ranges are adopted first, or the next visit to 消息 would replace this choice
 * with them. False if they can't be read.
 */
export async function showAllPatients() {
  if ((await adoptServerRanges()) === undefined) return false
  const store = useStore()
  store.SET_IM_LIST_RANGE_CONFIG({ ...store.imListRangeConfig, patientRange: 0 })
  return true
}
