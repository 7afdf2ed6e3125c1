import { expect, test } from 'vitest'
import {
  applyAnswer,
  toStoredEdits,
  mergeStored,
  restoreEdits,
  markSent,
  keepOwnText,
  openConflicts,
  type Versions,
} from './versions'

interface Dose {
  drug?: string
  count: number
}

/** "a2" is two of the drug "a", and "-2" is a count of two without a drug. */
const doseOf = (text: string): Dose => ({
  drug: text.startsWith('-') ? undefined : text[0],
  count: Number(text[1]),
})
const textOf = ({ drug = '-', count }: Dose) => `${drug}${count}`

const STEPS: Record<string, (versions: Versions<Dose>, dose: Dose) => Versions<Dose>> = {
  load: (versions, dose) => mergeStored(versions, dose),
  edit: (versions, dose) => ({ ...versions, shown: dose }),
  settle: (versions) => keepOwnText(versions, versions.stored ?? versions.base),
  send: markSent,
  yes: (versions) => applyAnswer(versions, true),
  no: (versions) => applyAnswer(versions, false),
  /** The app ends, and the form opens again. */
  restart(versions) {
    const begun = { base: doseOf('-0'), shown: doseOf('-0') }
    const kept = toStoredEdits(versions)
    return kept ? restoreEdits(begun, JSON.parse(JSON.stringify(kept))) : begun
  },
}

test.each<[string, steps: string, shown: string, edited?: string[], asked?: string[]]>([
  ['an untouched form follows the server', 'load b2', 'b2'],
  ['an edit stays over what comes', 'edit b1, load a2', 'b2', ['drug']],
  ['what both have changed is asked about', 'edit b1, load c1', 'b1', ['drug'], ['drug']],
  ['… also when it comes twice', 'edit b1, load c1, load c1', 'b1', ['drug'], ['drug']],
  ['… and no more after the answer', 'edit b1, load c1, settle, load c1', 'b1', ['drug']],
  ['… nor when it is the same', 'edit b1, load b1', 'b1'],
  ['after a yes nothing is unsaved', 'edit b1, send, yes', 'b1'],
  ['… but for what was typed meanwhile', 'edit b1, send, edit b3, yes', 'b3', ['count']],
  ['after a no all of it is', 'edit b1, send, no, load a1', 'b1', ['drug']],
  ['what arrived without an answer is saved', 'edit b1, send, load b1', 'b1'],
  ['… and may be corrected unasked', 'edit b1, send, edit c1, load b1', 'c1', ['drug']],
  ['… or taken back', 'edit b1, send, edit a1, load b1', 'a1', ['drug']],
  ['… or taken back after the app has ended', 'edit b1, send, edit a1, restart, load b1', 'a1', ['drug']],
  ['an emptied field stays empty over an ended app', 'edit -1, restart, load a2', '-2', ['drug']],
])('%s', (_, steps, shown, edited = [], asked = []) => {
  const versions = `load a1, ${steps}`.split(', ').reduce(
    (before, step) => {
      const [name = '', dose = '-0'] = step.split(' ')
      return STEPS[name]!(before, doseOf(dose))
    },
    { base: doseOf('-0'), shown: doseOf('-0') },
  )
  expect(textOf(versions.shown)).toBe(shown)
  expect(Object.keys(toStoredEdits({ ...versions, sent: undefined })?.edited ?? {})).toEqual(edited)
  expect(openConflicts(versions).map(({ path }) => path)).toEqual(asked)
})

test('a conflict is found in one part of a field, not in the whole field', () => {
  const [before, now] = [{ team: { name: 'a', price: 1 } }, { team: { name: 'b', price: 3 } }]
  const edited = { base: before, shown: { team: { name: 'a', price: 2 } } }
  const versions = mergeStored(edited, now, { mergeByPart: ['team'] })
  expect(versions).toMatchObject({
    base: { team: { name: 'b', price: 1 } },
    shown: { team: { name: 'b', price: 2 } },
  })
  expect(openConflicts(versions, { mergeByPart: ['team'] })).toEqual([
    { path: 'team.price', there: 3, here: 2 },
  ])
})

test('a text that an older app has stored as a note is an edit again', () => {
  const note = { path: 'drug', there: 'a', here: 'b', isUnsent: true }
  const stored = { edited: {}, base: {}, sent: undefined, beside: [note] }
  expect(restoreEdits({ base: doseOf('a1'), shown: doseOf('a1') }, stored).shown).toEqual(doseOf('b1'))
})

test('what the server adds to one’s own save is no edit', () => {
  const sent = { time: { from: 9 } }
  const stored = { time: { from: 9, text: '9点' } }
  expect(mergeStored({ base: { time: { from: 8 } }, shown: sent, sent }, stored)).toMatchObject({
    base: stored,
    shown: stored,
  })
})

const teamOf = (count: number, ...members: object[]) => ({ team: { count, members } })
const ADDED = { userId: 'a', rights: ['p'], picture: 'a.png' }

test.each<[string, shown: object[], stored: object, then: object[]]>([
  ['is taken back', [], { id: 1, userId: 'a', rights: ['p'] }, []],
  [
    'stays if a colleague has changed it since',
    [],
    { id: 1, userId: 'a', rights: ['q'] },
    [{ id: 1, userId: 'a', rights: ['q'] }],
  ],
  [
    'keeps what the record lacks, since a colleague may have added it',
    [ADDED],
    { id: 1, userId: 'a', rights: ['p'] },
    [{ id: 1, ...ADDED }],
  ],
])('a new row that was sent without an answer %s', (_, members, stored, then) => {
  const versions = { base: teamOf(0), shown: teamOf(0, ...members), sent: teamOf(0, ADDED) }
  expect(mergeStored(versions, teamOf(1, stored), { mergeByPart: ['team'] }).shown).toEqual(
    teamOf(1, ...then),
  )
})
