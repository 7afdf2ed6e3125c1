/** Results that screens send each other, by name with their payload. Each is declared by its sender. */
export interface GlobalEvents {}

/** Live data from the socket, by name with its payload. */
export interface BusEvents {}

type Payload<T> = undefined extends T ? [payload?: T] : [payload: T]

function createChannel<Events>() {
  const listeners: { [Name in keyof Events]?: Set<(payload: Events[Name]) => unknown> } = {}
  return {
    /** Returns the function that stops listening. Screens use `useGlobalEvent` and `useBusEvent`. */
    on<Name extends keyof Events>(name: Name, listener: (payload: Events[Name]) => unknown) {
      const set = (listeners[name] ??= new Set())
      set.add(listener)
      return () => void set.delete(listener)
    },

    emit<Name extends keyof Events>(name: Name, ...[payload]: Payload<Events[Name]>) {
      for (const listener of [...(listeners[name] ?? [])]) listener(payload as Events[Name])
    },
  }
}

export const globalEvents = createChannel<GlobalEvents>()
export const eventBus = createChannel<BusEvents>()
