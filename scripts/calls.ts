import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'

const SOURCE = resolve(import.meta.dirname, '../src')

type CallKind = 'Call' | 'MinorWrite' | 'Write' | 'Create'

/** The types with which a call to the server can be declared, each with the kind of call that it stands for. */
const KINDS: Record<string, CallKind> = {
  Call: 'Call',
  PagedCall: 'Call',
  BareCall: 'Call',
  MinorWrite: 'MinorWrite',
  Write: 'Write',
  Create: 'Create',
}
const WORDS = Object.keys(KINDS).join('|')

const declaring = () =>
  readdirSync(SOURCE, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.ts'))
    .map((name) => readFileSync(join(SOURCE, name), 'utf8'))
    .filter((source) => source.includes('interface Endpoints {'))

function callsIn(source: string) {
  const [, ...maps] = source.split('interface Endpoints {')
  const lines = maps.flatMap((map) => [...(map.split(/^ {2}}/m)[0] ?? '').matchAll(/^ {4}'(.+)':\s*(\w+)/gm)])
  return lines.map(([, path = '', word = '']): [string, CallKind] => {
    // The declaration behind a type's own name, which several calls may share: `type RecordList = PagedCall<…>`.
    const declaration = new RegExp(`\\b(?:type|interface) ${word}\\b.*?\\b(${WORDS})<`, 's')
    const kind = KINDS[word] ?? KINDS[declaration.exec(source)?.[1] ?? '']
    if (!kind) throw new Error(`${path}: "${word}" does not say what the call does`)
    return [path, kind]
  })
}

/** Whether each call to the server reads, notes, writes or creates, as the features declare it. For the tests. */
export const declaredCalls = () => Object.fromEntries(declaring().flatMap(callsIn))
