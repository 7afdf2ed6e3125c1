import { showDiseases } from '@/common/clinicalText'
import type { NamedCount } from './api'

const MOST_LABELS = 6
const LEAST_LABELLED_SHARE = 5.5
const MOST_GENES = 10

const sumOf = (rows: { value: number }[]) => rows.reduce((sum, { value }) => sum + value, 0)

const largestFirst = (counts: NamedCount[]) =>
  counts
    .map(({ name, count = 0 }) => ({ name: showDiseases(name), value: count }))
    .filter(({ value }) => value)
    .sort((a, b) => b.value - a.value)

const known: Record<string, string[]> = {}

/**
 * The number of the colour that a value has in the rings of the same title. It is the same on every tab, whatever the
 * value's rank there.
 */
export function colorOf(title: string, name: string) {
  const names = (known[title] ??= [])
  if (!names.includes(name)) names.push(name)
  return names.indexOf(name)
}

/**
 * The slices of a ring chart. The last one that shows takes what rounding has left, so that the shares add up to 100.
 */
export function slicesOf(counts: NamedCount[], hiddenNames: string[] = []) {
  const rows = largestFirst(counts)
  const visible = rows.filter(({ name }) => !hiddenNames.includes(name))
  const total = sumOf(visible)
  // What is left of the whole ring, in hundredths of a per cent, which add up exactly.
  let left = 10_000

  return rows.map((row) => {
    const at = visible.indexOf(row)
    if (at < 0) return { ...row, hidden: true, share: 0, label: undefined }
    const part = at === visible.length - 1 ? left : Math.round((row.value * 10_000) / total)
    left -= part
    const share = part / 100
    const isLabelled = at < MOST_LABELS && share >= LEAST_LABELLED_SHARE
    return {
      ...row,
      hidden: false,
      share,
      label: isLabelled ? `${row.name} : ${row.value}\n (${share}%)` : undefined,
    }
  })
}

export function foldGenes(genes: NamedCount[] = []): NamedCount[] {
  if (genes.length <= MOST_GENES) return genes
  const rows = largestFirst(genes)
  const others = { name: '其他', value: sumOf(rows.splice(MOST_GENES - 1)) }
  return [...rows, others].map(({ name, value }) => ({ name, count: value }))
}
