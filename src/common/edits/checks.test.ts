import { expect, test } from 'vitest'
import { passesAll, type Verdict } from './checks'

const NAMES = ['form', 'pictures', 'record', 'overwrite']

/** `verdicts` says what a check returns when it first runs: "pictures late". Otherwise each check passes. */
test.each<[what: string, verdicts: string, asked: string, result?: boolean]>([
  ['nothing stands in the way', '', 'form pictures record overwrite'],
  ['a picture was on its way', 'pictures late', 'form pictures form pictures record overwrite'],
  ['a colleague has changed the record', 'record changed', 'form pictures record overwrite form pictures'],
  [
    '… and the doctor is asked about it',
    'record changed, overwrite late',
    'form pictures record overwrite form pictures record overwrite',
  ],
  [
    '… and a question about it comes up',
    'record changed, overwrite true, form true late',
    'form pictures record overwrite form form pictures record overwrite',
  ],
  ['something is wrong', 'form false', 'form', false],
  [
    '… but only with what a colleague has made',
    'record changed, form true false',
    'form pictures record overwrite form',
    false,
  ],
])('%s', async (_, verdicts, asked, result = true) => {
  const said: Record<string, unknown[]> = Object.fromEntries(
    verdicts.split(', ').map((line) => {
      const [name, ...words] = line.split(' ')
      return [name, words.map((word) => ({ true: true, false: false })[word] ?? word)]
    }),
  )
  const log: string[] = []
  const checks = NAMES.map((name) => async () => {
    log.push(name)
    return (said[name]?.length ? said[name].shift() : true) as Verdict
  })
  expect(await passesAll(checks)).toBe(result)
  expect(log.join(' ')).toBe(asked)
})
