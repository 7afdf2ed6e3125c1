import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { PageSettings } from '@/runtime/page'
import { pageTable } from './pageTable'

/** Files to skip: they name routes, but open no page. */
const TABLES = /routes\.ts$|urls\/pageTable\.ts$|\/unused\/|\.test\.ts$/

const code = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(vue|ts)$/.test(file) && !TABLES.test(file))
  .map((file) => readFileSync(`src/${file}`, 'utf8').replace(/(useQuery\(|Query<)'[^']*'/g, ''))
  .join('\n')

/** The routes in the code, as patterns. Some have a computed part: `pages/${area}/evaluation-edit`. */
const opened = [...code.matchAll(/['"`]\/?(pages\/(?:\$\{[^}]*\}|[^'"`?$])*)/g)].map(
  ([, route = '']) => new RegExp(`^${route.replace(/\$\{[^}]*\}/g, '[^/]+')}$`),
)

// The type check covers the opposite case: `linkTo` refuses a page that has this mark.
test('a page to which nothing leads any more is marked `onlyByLink`', () => {
  const unmarked = Object.entries<PageSettings>(pageTable).flatMap(([route, { onlyByLink }]) =>
    onlyByLink ? [] : route,
  )
  expect(unmarked.filter((route) => !opened.some((pattern) => pattern.test(route)))).toEqual([])
})
