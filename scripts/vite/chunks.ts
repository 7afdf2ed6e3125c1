import { fileURLToPath } from 'node:url'
import type { Rolldown } from 'vite'

type Modules = { getModuleInfo(id: string): { importedIds: readonly string[] } | null }

const SRC = fileURLToPath(new URL('../../src/', import.meta.url)).replaceAll('\\', '/')

/** The screens on which the app starts. `firstPage.ts` has their files fetched together with the entry script. */
export const SIGN_IN = `${SRC}features/sign-in/pages/SignInPage.vue`
export const HOME = `${SRC}features/home/pages/HomePage.vue`
const ENTRY = `${SRC}app/main.ts`

/** The packages that every page may carry. Any other is loaded only by the pages that show it. */
const EVERYDAY = /node_modules[\\/](@?vue|@vueuse|@?vant|pinia|dayjs)[\\/]/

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

const needs = new Map<string, Set<string>>()

function isNeededBy(page: string, id: string, modules: Modules) {
  // Another build, as of the benchmark's empty page, has none of these.
  if (!modules.getModuleInfo(page)) return false
  const needed = needs.get(page) ?? withImports(page, modules)
  needs.set(page, needed)
  return needed.has(id)
}

/** The entry's own code, what both first pages share, and their few styles: a page waits for a style file of its own. */
function isOfStart(id: string, modules: Modules) {
  const users = [SIGN_IN, HOME].filter((page) => isNeededBy(page, id, modules))
  return isNeededBy(ENTRY, id, modules) || users.length === 2 || (users.length === 1 && id.endsWith('.css'))
}

/** Left to itself, the bundler makes a file of each widget, and a page would wait for a hundred requests. */
export const chunks: Rolldown.CodeSplittingGroup[] = [
  { debugName: 'start', name: (id, modules) => (isOfStart(id, modules) ? 'start' : null) },
  { debugName: 'sign-in', name: (id, modules) => (isNeededBy(SIGN_IN, id, modules) ? 'sign-in' : null) },
  { debugName: 'home', name: (id, modules) => (isNeededBy(HOME, id, modules) ? 'home' : null) },
  // What many pages use is fetched once, with the first of them.
  {
    debugName: 'shared',
    name: (id, modules) => (needsRarePackage(id, modules) ? null : 'shared'),
    minShareCount: 8,
  },
]
