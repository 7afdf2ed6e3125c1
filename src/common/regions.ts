import { exchange } from '@/platform/http'
import { settings } from '@/platform/settings'
import { parseJson } from './json'

export interface Region {
  label: string
  children?: Region[]
}

/** The provinces with their cities and districts; undefined when the file is unusable. */
export async function loadRegions() {
  const url = settings.regionFile
  const { status, text } = await exchange({ url, method: 'GET', headers: {}, abort: new AbortController() })
  const regions = parseJson<Region[]>(text)
  return status === 200 && Array.isArray(regions) ? regions : undefined
}
