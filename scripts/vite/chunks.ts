import type { Rolldown } from 'vite'

type Importer = { getModuleInfo(id: string): { importedIds: readonly string[] } | null }

/** The packages that every page may carry. Any other is loaded only by the pages that show it. */
const EVERYDAY = /node_modules[\\/](@?vue|@vueuse|@?vant|pinia|dayjs)[\\/]/

function needsRarePackage(id: string, modules: Importer, seen = new Set<string>()): boolean {
  if (id.includes('node_modules')) return !EVERYDAY.test(id)
  if (seen.has(id)) return false
  seen.add(id)
  return !!modules.getModuleInfo(id)?.importedIds.some((next) => needsRarePackage(next, modules, seen))
}

/** Left to itself, the bundler makes a file of each widget, and a page would wait for a hundred requests. */
export const chunks: Rolldown.CodeSplittingGroup[] = [
  // The first screen and all it imports.
  { name: 'start', tags: ['$initial'] },
  // What many pages use is fetched once, with the first of them.
  {
    debugName: 'shared',
    name: (id, modules) => (needsRarePackage(id, modules) ? null : 'shared'),
    minShareCount: 8,
  },
]
