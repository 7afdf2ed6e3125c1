import { fileURLToPath } from 'node:url'
import type { Rolldown } from 'vite'

type Modules = {
  getModuleInfo(
    id: string,
  ): { importedIds: readonly string[]; dynamicallyImportedIds: readonly string[] } | null
}

const SRC = fileURLToPath(new URL('../../src/', import.meta.url)).replaceAll('\\', '/')

/** The screens on which the app starts. `firstPage.ts` has their files fetched together with the entry script. */
export const SIGN_IN = `${SRC}features/sign-in/pages/SignInPage.vue`
export const HOME = `${SRC}features/home/pages/HomePage.vue`
const ENTRY = `${SRC}app/main.ts`

/** The packages that every page may carry. Any other is loaded only by the pages that show it. */
const EVERYDAY = /node_modules[\\/](@?vue|@vueuse|@?vant|pinia|dayjs|virtua)[\\/]/

function needsRarePackage(id: string, modules: Modules, seen = new Set<string>()): boolean {
  if (id.includes('node_modules')) return !EVERYDAY.test(id)
  if (seen.has(id)) return false
  seen.add(id)
  return !!modules.getModuleInfo(id)?.importedIds.some((next) => needsRarePackage(next, modules, seen))
}

function withImports(id: string, modules: Modules, found = new Set<string>()) {
  if (found.has(id)) return found
  found.add(id)
  for (const next of modules.getModuleInfo(id)?.importedIds ?? []) withImports(next, modules, found)
  return found
}

/** For each module, what needs it from the beginning: pages, and other things that are fetched when they are wanted. */
function findUsers(modules: Modules) {
  const users = new Map<string, Set<string>>()
  const fetched = new Set([ENTRY])
  for (const user of fetched) {
    for (const id of withImports(user, modules)) {
      users.set(id, (users.get(id) ?? new Set()).add(user))
      modules.getModuleInfo(id)?.dynamicallyImportedIds.forEach((next) => fetched.add(next))
    }
  }
  return users
}

const featureOf = (id: string) => /\/src\/features\/([^/]+)/.exec(id)?.[1]

/** Beyond this many users, a part of one feature is at hand on every page. */
const MANY = 6

/** A file's imports lead only to features before its own, to `shared` and to the start: never in a circle. */
function fileOf(id: string, users: Set<string>, modules: Modules) {
  // A page waits for a style file of its own, so both first pages have theirs with the entry's.
  const isFirst = [SIGN_IN, HOME].filter((page) => users.has(page))
  if (users.has(ENTRY) || isFirst.length === 2 || (isFirst.length && id.endsWith('.css'))) return 'start'
  if (isFirst.length) return users.has(HOME) ? 'start-home' : 'start-sign-in'
  if (users.size < 2 || needsRarePackage(id, modules)) return null
  if (users.size >= MANY || id.endsWith('.css')) return 'shared'
  const features = new Set([...users].map(featureOf))
  return (features.size === 1 ? featureOf([...users][0] ?? '') : featureOf(id)) ?? 'shared'
}

let known: Map<string, Set<string>> | undefined

/**
 * Left to itself, the bundler makes a file of each icon and widget, and a page would wait for a hundred requests. So what
 * several pages use comes in one file for each feature, and one for all the rest.
 */
export const chunks: Rolldown.CodeSplittingGroup = {
  debugName: 'files',
  name(id, modules) {
    // Another build, as of the benchmark's empty page, has none of this.
    if (!modules.getModuleInfo(ENTRY)) return null
    known ??= findUsers(modules)
    return fileOf(id, known.get(id) ?? new Set(), modules)
  },
  // They have files of their own by the same rule.
  includeDependenciesRecursively: false,
}
