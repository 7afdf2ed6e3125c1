import { onScopeDispose } from 'vue'
import { eventBus, globalEvents, type BusEvents, type GlobalEvents } from '@/common/events'

/** Listens for as long as the component lives. */
export function useGlobalEvent<Name extends keyof GlobalEvents>(
  name: Name,
  listener: (payload: GlobalEvents[Name]) => unknown,
) {
  onScopeDispose(globalEvents.on(name, listener))
}

/** Listens to the socket's events for as long as the component lives. */
export function useBusEvent<Name extends keyof BusEvents>(
  name: Name,
  listener: (payload: BusEvents[Name]) => unknown,
) {
  onScopeDispose(eventBus.on(name, listener))
}
