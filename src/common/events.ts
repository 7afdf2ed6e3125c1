import { useEventBus } from '@vueuse/core'

/** All events within the app, by name, with their payload. Each event is declared by its sender. */
export interface Events {}

type Payload<T> = undefined extends T ? [payload?: T] : [payload: T]

interface Channel<T> {
  /**
   * Calls `listener` for each event until the calling component closes, or outside a component, until the returned
   * function is called.
   */
  on(listener: (payload: T) => unknown): () => void
  emit(...payload: Payload<T>): void
}

/**
 * Gives the channel of one event within the app: `bus('line-back').on(reload)` listens, `bus('line-back').emit()`
 * sends.
 */
export const bus = <Name extends keyof Events>(name: Name): Channel<Events[Name]> =>
  useEventBus<Events[Name]>(name)
