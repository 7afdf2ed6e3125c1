import { isRecord } from '../json'
import { thumbnailOf } from '../pictures/outgoingPictures'
import { withLineBreaks } from '../text'
import type { Conflict } from './versions'

/**
 * How a question to the doctor names a form's fields and words their values. A field within a `mergeByPart` one has
 * words of its own.
 */
export interface FieldWords {
  names?: Partial<Record<string, string>>
  /** By field: gives the text of a value that is a code, or a row without a name. */
  texts?: Partial<Record<string, (value: never) => string>>
}

const PICTURE = /^blob:\S+$|^(https?:)?\/\S+\.(png|jpe?g|webp|gif)(\?\S*)?$/i

/** The fields that can hold a row's name, the best first. */
const NAMES = ['name', 'userName', 'title', 'label', 'content', 'message']

/** The name of a form's field in a question to the doctor. A part without a name has that of the field around it. */
const nameOf = ({ names = {} }: FieldWords, path: string) =>
  names[path.split('.').findLast((part) => names[part]) ?? ''] ?? '部分内容'

/** The text of a field's value, as the doctor reads it: "是" for true, and the names of the rows in a list. */
export function inWords(value: unknown): string {
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (Array.isArray(value)) return value.map(inWords).filter(Boolean).join('、')
  if (isRecord(value)) return inWords(NAMES.map((name) => value[name]).find(Boolean))
  return withLineBreaks(String(value ?? ''))
}

/**
 * The addresses of the pictures in a field's value; none if the value is anything but a picture or a list of pictures.
 */
function picturesIn(value: unknown): string[] {
  if (typeof value === 'string') return PICTURE.test(value) ? picturesIn([value]) : []
  const isPicture = (one: unknown) => typeof one === 'string' && PICTURE.test(one)
  return Array.isArray(value) && value.every(isPicture)
    ? value.map((address: string) => thumbnailOf(address) ?? address)
    : []
}

function textIn({ texts }: FieldWords, path: string, value: unknown) {
  if (value === undefined || value === null || picturesIn(value).length) return ''
  return (texts?.[path.slice(path.lastIndexOf('.') + 1)] ?? inWords)(value as never)
}

/** How many of the characters that two texts share are shown before and after their difference. */
const CONTEXT = 20

/** Shortens a long beginning or end that two texts share to "…", so that their difference shows. */
export function withoutShared(one: string, other: string): [string, string] {
  const shortest = Math.min(one.length, other.length)
  let begin = 0
  while (begin < shortest && one[begin] === other[begin]) begin += 1
  let end = 0
  while (end < shortest - begin && one.at(-1 - end) === other.at(-1 - end)) end += 1
  const left = begin > 2 * CONTEXT ? begin - CONTEXT : 0
  const right = end > 2 * CONTEXT ? end - CONTEXT : 0
  const cut = (text: string) =>
    `${left ? '…' : ''}${text.slice(left, text.length - right)}${right ? '…' : ''}`
  return [cut(one), cut(other)]
}

/**
 * The server's and the doctor's value of each field in conflict. Fields with the same name are joined, such as a number
 * and its unit.
 */
export function sidesOf(words: FieldWords, conflicts: readonly Conflict[]) {
  const names = [...new Set(conflicts.map(({ path }) => nameOf(words, path)))]
  return names.map((name) => {
    const fields = conflicts.filter(({ path }) => nameOf(words, path) === name)
    const sideOf = (side: 'there' | 'here') => ({
      text: fields
        .map((field) => textIn(words, field.path, field[side]))
        .filter(Boolean)
        .join(' '),
      pictures: fields.flatMap((field) => picturesIn(field[side])),
    })
    return { name, there: sideOf('there'), here: sideOf('here') }
  })
}

/**
 * The server's and the doctor's value of each field in conflict, for a question to the doctor: of long texts only the
 * part that differs.
 */
export const shortSidesOf = (words: FieldWords, conflicts: readonly Conflict[]) =>
  sidesOf(words, conflicts).map(({ name, there, here }) => {
    const [now, own] = withoutShared(there.text, here.text)
    return { name, there: { ...there, text: now }, here: { ...here, text: own } }
  })
