/** Gives a `throttle` and a `debounce` for one caller alone, with which no other interferes. */
export function createTiming() {
  let gateClosed = false
  let pending: ReturnType<typeof setTimeout> | undefined

  /** Runs the action (at once, or after the wait if not `leading`) and drops every call during the wait. */
  function throttle(action: () => unknown, wait = 1000, leading = true): void {
    if (gateClosed) return
    gateClosed = true
    setTimeout(() => {
      gateClosed = false
      if (!leading) action()
    }, wait)
    if (leading) action()
  }

  /** Runs the action after the wait, unless another call comes first. Returns a way to call it off. */
  function debounce(action: () => unknown, wait = 800): () => void {
    clearTimeout(pending)
    const timer = setTimeout(action, wait)
    pending = timer
    return () => clearTimeout(timer)
  }

  return { throttle, debounce }
}

/** The `throttle` and `debounce` that the whole app shares: a call on one screen drops or cancels one on another. */
export const { throttle, debounce } = createTiming()
