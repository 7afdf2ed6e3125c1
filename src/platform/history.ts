/** What an entry of the browser's history holds for a reload, besides the addresses of the pages. */
interface Details {
  /** How many of the pages a reload brings back, if not all. */
  resumable?: number
  /** The id of the team that each page names. */
  teams?: Array<string | undefined>
  /** The id of the doctor whose pages they are, if anybody was signed in. */
  owner?: string
}

/**
 * An entry of the browser's history, with all that is needed to rebuild the page stack after a reload. Its addresses
 * are complete, while the address bar may show only a part.
 */
interface Entry extends Details {
  depth: number
  addresses: string[]
}

export interface HistoryListener {
  back(steps: number): void
  /** Called when the address bar shows another address: by the forward button, or typed or linked from outside. */
  arrived(address: string, fromOutside: boolean): void
}

/** How long to wait for a step through the history, in ms: one that the browser refuses fires no event. */
const TRAVERSAL_TIMEOUT = 500

const currentEntry = (): Entry | undefined =>
  Array.isArray(history.state?.addresses) ? history.state : undefined

let depth = 0
let pageAddresses: string[] = []
let details: Details = {}
let traversal: Promise<unknown> | undefined
/** The depths of the history at which a web frame loaded. Links followed in the frame left hidden steps there. */
const framed = new Set<number>()

/** Whether a reload, or the back button from another site, has interrupted a run of the app. */
export const isResumed = () => !!currentEntry()

/** The top page's address. The address bar may show it only a moment later. */
export const currentAddress = () => pageAddresses.at(-1) ?? ''

/**
 * The part of an address that the address bar shows. The browser lists it long after a sign-out, so the addresses of
 * files, which anybody could open, are left out, and so are names and searched words, which can name a patient.
 */
function shownPart(address: string) {
  const [path, ...fields] = address.replace('?', '&').split('&')
  const shown = fields.filter((field) => !/^(url|filePath|patientName|name|keywords)=/.test(field))
  return [path, shown.join('&')].filter(Boolean).join('?')
}

function writeEntry(method: 'pushState' | 'replaceState') {
  const addresses = pageAddresses.slice(0, depth + 1)
  const state: Entry = { depth, addresses, ...details }
  history[method](state, '', `#${shownPart(addresses.at(-1) ?? '')}`)
}

/**
 * Goes back, and resolves once the browser has done so or has refused, however long that takes. The older `history.go`
 * doesn't tell when it is done, and also counts the links followed inside a web frame.
 */
function stepBack(steps: number): Promise<unknown> {
  const here = 'navigation' in window ? navigation.currentEntry : null
  const target = here && navigation.entries()[here.index - steps]
  if (target) {
    const { committed, finished } = navigation.traverseTo(target.key)
    return Promise.allSettled([committed, finished])
  }
  history.go(-steps)
  return new Promise((resolve) => setTimeout(resolve, TRAVERSAL_TIMEOUT))
}

function endTraversal() {
  traversal = undefined
  reconcile()
}

/**
 * The depth up to which the history's entries can stay. Links followed in a frame have left hidden steps in the
 * history. If the frame's page was replaced, only a new entry removes these steps.
 */
function keptDepth() {
  const written = currentEntry()?.addresses ?? []
  const stale = written.findIndex((address, at) => at > 0 && framed.has(at) && address !== pageAddresses[at])
  return Math.min(pageAddresses.length, stale < 0 ? Infinity : stale) - 1
}

function reconcile() {
  if (traversal || !pageAddresses.length) return
  const kept = keptDepth()
  if (depth > kept) {
    const ours = (traversal = stepBack(depth - kept))
    void ours.then(() => {
      if (traversal !== ours) return
      depth = Math.min(depth, kept)
      endTraversal()
    })
    return
  }
  writeEntry('replaceState')
  while (depth < pageAddresses.length - 1) {
    framed.delete(++depth)
    writeEntry('pushState')
  }
}

/** Keeps one entry of the browser's history for each page, so that the back button has as many steps as the stack. */
export function mirrorHistory(addresses: string[], given: Details = {}) {
  pageAddresses = addresses
  details = given
  reconcile()
}

/** Returns to the app's first entry, so that after a restart the back button finds no page of this run. */
export function rewindHistory() {
  return new Promise<unknown>((resolve) => {
    addEventListener('popstate', resolve, { once: true })
    setTimeout(resolve, depth ? TRAVERSAL_TIMEOUT : 0)
    mirrorHistory(pageAddresses.slice(0, 1))
  })
}

/**
 * Starts listening to the browser's history. Gives the addresses that a reload interrupted, or else the link that
 * opened the app.
 */
export function watchHistory(listener: HistoryListener) {
  const start = currentEntry()
  depth = start?.depth ?? 0

  addEventListener('popstate', () => {
    const entry = currentEntry()
    const before = depth
    depth = entry?.depth ?? depth + 1
    // The depth can also be the same as before: then a step of our own has taken longer than we waited.
    if (entry && (traversal || depth === before)) endTraversal()
    else if (depth < before) listener.back(before - depth)
    // The forward button opens no page of a doctor who was signed in before, and no picker, whose pick nobody awaits.
    else if ((entry?.owner && entry.owner !== details.owner) || entry?.resumable === before + 1) reconcile()
    // A jump forward opens only the next page: the others work in the team of the page below them.
    else listener.arrived(entry?.addresses[before + 1] ?? location.hash.slice(1), !entry)
  })

  document.addEventListener(
    'load',
    ({ target }) => target instanceof HTMLIFrameElement && framed.add(depth),
    true,
  )

  const restored = start?.addresses
    .slice(0, start.resumable)
    .map((address, at) => ({ address, team: start.teams?.[at] }))
  return { restored, owner: start?.owner, link: location.hash.slice(1) }
}
