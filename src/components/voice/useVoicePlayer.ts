import { onScopeDispose, readonly, ref } from 'vue'
import { play, stopPlayback } from '@/platform/player'
import { onPageHide } from '@/runtime/page'
import { msg } from '@/runtime/toast'

/** Lets a control play voices on the app's one player. The voice stops when the control's page is covered or closed. */
export function useVoicePlayer() {
  const isPlay = ref(false)

  function stop() {
    if (isPlay.value) stopPlayback()
  }

  /** Stops the voice when it is playing; otherwise plays `url` from its start, in place of any other voice. */
  function toggle(url: string) {
    if (isPlay.value) return stop()
    isPlay.value = true
    play(url, (error) => {
      isPlay.value = false
      if (error) msg(`音频播放错误:${error}`)
    })
  }

  onPageHide(stop)
  onScopeDispose(stop)
  return { isPlay: readonly(isPlay), toggle, stop }
}
