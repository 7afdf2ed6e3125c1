import { useEventBus } from '@vueuse/core'

/** All events within the app, by name, with their payload. Each event is declared by its sender. */
export interface Events {}

type Payload<T> = undefined extends T ? [payload?: T] : [payload: T]

interface Channel<T> {
  /** Listens until the calling component closes. Outside a component, listens until the returned function is called. */
  on(listener: (payload: T) => unknown): () => void
  emit(...payload: Payload<T>): void
}

/** `bus('line-back').on(reload)`, `bus('line-back').emit()` */
export const bus = <Name extends keyof Events>(name: Name): Channel<Events[Name]> =>
  useEventBus<Events[Name]>(name)
