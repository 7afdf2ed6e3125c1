import { computed, watch, type Ref } from 'vue'
import { useLoader } from '@/composables/useLoader'
import { logger } from '@/platform/logger'
import type { CardHolder } from './cardHolder'
import type { DrawPoster } from './posters'

/** A card's poster, which is drawn again when its data changes. Undefined if name or code are missing. */
export function usePoster(
  draw: DrawPoster,
  holder: Ref<CardHolder | undefined>,
  qrCode: () => string | undefined,
) {
  const poster = useLoader(async () => {
    const code = qrCode()
    if (!holder.value?.name || !code) return undefined
    return draw(holder.value, code).catch((error: unknown) => void logger.error('poster not drawn', error))
  })
  watch([holder, qrCode], poster.reload)
  return computed(() => (!poster.failed && poster.data) || undefined)
}
