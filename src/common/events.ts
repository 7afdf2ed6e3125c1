import { useEventBus } from '@vueuse/core'

/** What one part of the app tells the others, by name with its payload. Each is declared by its sender. */
export interface Events {}

type Payload<T> = undefined extends T ? [payload?: T] : [payload: T]

interface Channel<T> {
  /** Listens for as long as the component lives that calls it, and outside of one until the result is called. */
  on(listener: (payload: T) => unknown): () => void
  emit(...payload: Payload<T>): void
}

/** `bus('line-back').on(reload)`, `bus('line-back').emit()` */
export const bus = <Name extends keyof Events>(name: Name): Channel<Events[Name]> =>
  useEventBus<Events[Name]>(name)
