import { parseJson } from '@/common/json'
import { readMetaText } from '@/common/server/metaData'
import { useLoader } from '@/composables/useLoader'
import { onPageReturn } from '@/runtime/page'
import type { MdtConfig } from './mdt'

/** The settings for the video meetings of MDT consultations, loaded each time the page shows. */
export function useMdtConfig() {
  const config = useLoader(async (): Promise<MdtConfig | undefined> => {
    const text = await readMetaText('MdtConfig', { via: 'get' })
    return text === undefined ? undefined : (parseJson<MdtConfig>(text) ?? {})
  })
  onPageReturn(config.reload)
  return config
}
