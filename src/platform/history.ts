/** What one entry of the browser's history remembers: enough to rebuild the stack after a reload. */
interface Entry {
  depth: number
  addresses: string[]
}

export interface HistoryListener {
  back(steps: number): void
  /** The address bar now shows `address`: by the forward button, or typed or linked from outside. */
  arrived(address: string, fromOutside: boolean): void
}

/** A traversal that the browser refuses fires no event. */
const TRAVERSAL_TIMEOUT = 500

const currentEntry = (): Entry | undefined =>
  Array.isArray(history.state?.addresses) ? history.state : undefined

let depth = 0
let wanted: string[] = []
let traversal: ReturnType<typeof setTimeout> | undefined

function write(method: 'pushState' | 'replaceState') {
  const addresses = wanted.slice(0, depth + 1)
  history[method]({ depth, addresses } satisfies Entry, '', `#${addresses.at(-1)}`)
}

/** `history.go` also counts the links followed inside a web frame; the newer API counts only our own entries. */
function stepBack(steps: number) {
  const here = 'navigation' in window ? navigation.currentEntry : null
  const target = here && navigation.entries()[here.index - steps]
  if (!target) return history.go(-steps)
  const { committed, finished } = navigation.traverseTo(target.key)
  void Promise.allSettled([committed, finished])
}

function endTraversal() {
  clearTimeout(traversal)
  traversal = undefined
  reconcile()
}

function reconcile() {
  if (traversal || !wanted.length) return
  const wantedDepth = wanted.length - 1
  if (depth > wantedDepth) {
    traversal = setTimeout(() => {
      depth = Math.min(depth, wantedDepth)
      endTraversal()
    }, TRAVERSAL_TIMEOUT)
    stepBack(depth - wantedDepth)
    return
  }
  write('replaceState')
  while (depth < wantedDepth) {
    depth++
    write('pushState')
  }
}

/** Keeps one history entry for each address, so that the back button has as many steps as the stack. */
export function mirrorHistory(addresses: string[]) {
  wanted = addresses
  reconcile()
}

/** Starts listening. Gives the addresses that a reload interrupted, or else the link that opened the app. */
export function watchHistory(listener: HistoryListener) {
  const start = currentEntry()
  depth = start?.depth ?? 0

  addEventListener('popstate', () => {
    const entry = currentEntry()
    const before = depth
    depth = entry?.depth ?? depth + 1
    if (traversal && entry) endTraversal()
    else if (depth < before) listener.back(before - depth)
    else listener.arrived(location.hash.slice(1), !entry)
  })

  return { restored: start?.addresses, link: location.hash.slice(1) }
}
