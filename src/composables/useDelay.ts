import { onScopeDispose } from 'vue'

/**
 * Gives a function that waits for `ms`. It resolves with true after that time, or with false if the component has
 * closed first.
 */
export function useDelay() {
  const cancels = new Set<() => void>()
  let closed = false
  onScopeDispose(() => {
    closed = true
    cancels.forEach((cancel) => cancel())
  })

  return (ms: number) =>
    new Promise<boolean>((resolve) => {
      if (closed) return resolve(false)
      const timer = setTimeout(end, ms)
      cancels.add(end)
      function end() {
        clearTimeout(timer)
        cancels.delete(end)
        resolve(!closed)
      }
    })
}
