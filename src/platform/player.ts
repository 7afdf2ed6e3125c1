let stopCurrent: (() => void) | undefined

/** Stops the recording that is playing. */
export const stopPlayback = () => stopCurrent?.()

/**
 * Plays a recording on the app's one player, stopping the one before it. `onEnd` is called once, however the recording
 * ends: with a text when it could not be played.
 */
export function play(url: string, onEnd: (error?: string) => void) {
  stopPlayback()
  const audio = new Audio(url)
  const stop = () => end()
  function end(error?: string) {
    if (stopCurrent !== stop) return
    stopCurrent = undefined
    audio.pause()
    audio.removeAttribute('src')
    onEnd(error)
  }
  const fail = () => end('无法播放该语音')
  stopCurrent = stop
  audio.onended = stop
  audio.onerror = fail
  audio.play().catch(fail)
}
