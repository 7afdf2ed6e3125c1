import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { PageSettings } from '@/runtime/page'
import { pageTable } from './pageTable'

/** They name pages, and open none. */
const TABLES = /routes\.ts$|urls\/(pageTable|queries)\.ts$|\/unused\/|\.test\.ts$/

const code = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(vue|ts)$/.test(file) && !TABLES.test(file))
  .map((file) => readFileSync(`src/${file}`, 'utf8').replace(/(useQuery\(|Query<)'[^']*'/g, ''))
  .join('\n')

/** The routes in the code. A part of some is worked out: `pages/${area}/evaluation-edit`. */
const opened = [...code.matchAll(/['"`]\/?(pages\/(?:\$\{[^}]*\}|[^'"`?$])*)/g)].map(
  ([, route = '']) => new RegExp(`^${route.replace(/\$\{[^}]*\}/g, '[^/]+')}$`),
)

// The type check sees to the other half: `linkTo` takes no page that is marked.
test('a page to which nothing leads any more is marked `onlyByLink`', () => {
  const unmarked = Object.entries<PageSettings>(pageTable).flatMap(([route, { onlyByLink }]) =>
    onlyByLink ? [] : route,
  )
  expect(unmarked.filter((route) => !opened.some((pattern) => pattern.test(route)))).toEqual([])
})
