import { readMetaData } from '@/common/metaData'
import { useLooseLoader } from '@/composables/useLooseLoader'
import { onPageReturn } from '@/runtime/page'

/** How MDT consultations meet; read whenever the page shows. */
export function useMdtConfig() {
  const config = useLooseLoader(() => readMetaData('MdtConfig', { via: 'get' }))
  onPageReturn(config.reload)
  return config
}
