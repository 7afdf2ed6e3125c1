import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const code = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(vue|css|ts)$/.test(file))
  .map((file) => readFileSync(`src/${file}`, 'utf8'))
  .join('\n')
const namesIn = (pattern: RegExp) => [...code.matchAll(pattern)].map(([, name]) => name)

// The browser drops a line with a misspelt token, and says nothing.
test('every variable that a style reads is set somewhere', () => {
  const set = new Set(namesIn(/(--[\w-]+)['"]?:/g))
  expect(namesIn(/var\(\s*(--[\w-]*\w)\b(?!-)/g).filter((name) => !set.has(name))).toEqual([])
})
