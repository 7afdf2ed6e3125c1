import { logger } from './logger'

/** Keeps the screen on until the returned function is called or the app leaves the foreground. */
export function keepScreenOn() {
  const ask = async () => navigator.wakeLock?.request('screen')
  const lock = ask().catch(ask).catch(logger.errLogger)
  return () => void lock.then((held) => held?.release())
}
