import { fileURLToPath } from 'node:url'
import type { Rolldown } from 'vite'

type Modules = {
  getModuleInfo(
    id: string,
  ): { importedIds: readonly string[]; dynamicallyImportedIds: readonly string[] } | null
}

const SRC = fileURLToPath(new URL('../../src/', import.meta.url)).replaceAll('\\', '/')

/** The pages that the app starts with. `firstPage.ts` preloads their files together with the entry script. */
export const SIGN_IN_PAGE = `${SRC}features/sign-in/pages/SignInPage.vue`
export const HOME_PAGE = `${SRC}features/home/pages/HomePage.vue`
const ENTRY = `${SRC}app/main.ts`

/** Packages that go into shared files. All other packages are loaded only by the pages that need them. */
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

/** The users of each module: the start script, pages and other dynamic imports that load the module with them. */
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

/** From this number of users on, a module of a single feature is in the file `shared`, too. */
const MANY = 6

/**
 * The file that a module goes into; null leaves that to the bundler. A file imports only files of earlier features,
 * `shared` and the start files, so there are no circles.
 */
function fileOf(id: string, users: Set<string>, modules: Modules) {
  // The styles of both first pages are in the start file, since a page would wait for a separate style file.
  const isFirst = [SIGN_IN_PAGE, HOME_PAGE].filter((page) => users.has(page))
  if (users.has(ENTRY) || isFirst.length === 2 || (isFirst.length && id.endsWith('.css'))) return 'start'
  if (isFirst.length) return users.has(HOME_PAGE) ? 'start-home' : 'start-sign-in'
  if (users.size < 2 || needsRarePackage(id, modules)) return null
  if (users.size >= MANY || id.endsWith('.css')) return 'shared'
  const features = new Set([...users].map(featureOf))
  return (features.size === 1 ? featureOf([...users][0] ?? '') : featureOf(id)) ?? 'shared'
}

let known: Map<string, Set<string>> | undefined

/**
 * By default, the bundler makes a file for each icon and widget, and a page would need a hundred requests. Here,
 * modules that several pages use share one file for each feature, and one for the rest.
 */
export const chunks: Rolldown.CodeSplittingGroup = {
  debugName: 'files',
  name(id, modules) {
    // Only the app has this entry, so other builds, such as the benchmark's empty page, are left to the bundler.
    if (!modules.getModuleInfo(ENTRY)) return null
    known ??= findUsers(modules)
    return fileOf(id, known.get(id) ?? new Set(), modules)
  },
  // A module's imports don't follow it into its file: each gets a file by the same rule.
  includeDependenciesRecursively: false,
}
