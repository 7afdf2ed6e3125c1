import { readMetaData } from '@/common/metaData'
import { useLoader } from '@/composables/useLoader'
import { onPageReturn } from '@/runtime/page'

/** How MDT consultations meet; read whenever the page shows. */
export function useMdtConfig() {
  const config = useLoader(() => readMetaData('MdtConfig', { via: 'get' }))
  onPageReturn(config.reload)
  return config
}
