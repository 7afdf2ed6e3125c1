import { getSex } from '@/common/clinicalText'
import { groupBy } from '@/common/grouping'
import { factsApart, comparableName, nameWithFacts } from '@/common/namesakes'
import type { PatientLook } from './api'

/** A patient, or a row that is about one. */
type Named = Pick<PatientLook, 'name' | 'sex' | 'sexDesc' | 'age' | 'disease' | 'phoneNo'> & {
  patientName?: string
  remark?: string
}

const SHOWN = 3

export interface NamedRow {
  patient?: Named
  remark?: string
  /** Who else of that name was in the list in which the row was ticked. */
  namesakes?: readonly NamedRow[]
}

const namedIn = ({ patient, remark }: NamedRow): Named => ({ remark, ...patient })

/** Sex and age, as far as they are known. */
export function factsOf({ sex, sexDesc, age }: Named) {
  return [sexDesc || (sex && getSex(sex)), age != null && `${age}岁`].filter(Boolean)
}

const nameIn = ({ patientName, name }: Named) => patientName ?? name
const sexAndAge = (row: Named) => factsOf(row).join('，')
const NOTES = [
  ({ remark }: Named) => remark,
  ({ disease }: Named) => disease,
  // Of two who have just been added, nothing else is known.
  ({ phoneNo }: Named) => phoneNo && `电话尾号${phoneNo.slice(-4)}`,
]

/**
 * Whom a question is about. Where somebody else on the screen has that name, it stands with sex and age, "王秀英（女，58岁）",
 * and where these are the same too, with the remark, the disease or the end of the phone number.
 */
export function nameAmong(row: Named | undefined, others: readonly (Named | undefined)[]): string {
  const known = others.filter((other) => other !== undefined)
  return nameWithFacts(row ?? {}, known, nameIn, [sexAndAge, ...NOTES]) || '该患者'
}

/** Whom a question or a form is about: "石决明、陈广白、沈南星等14人". */
export function namesOf(rows: readonly NamedRow[], others = rows) {
  const names = rows
    .slice(0, SHOWN)
    .map((row) => nameAmong(namedIn(row), [...others, ...(row.namesakes ?? [])].map(namedIn)))
  return names.join('、') + (rows.length > SHOWN ? `等${rows.length}人` : '')
}

/** What a row of a list shows of its patient: name, sex and age. */
export const lineOf = ({ patient = {} }: NamedRow) =>
  `${comparableName(nameIn(patient))}${sexAndAge(patient)}`

/** The rows of a list by what they show. Each row asks for those that are like it, so they are read once for all. */
const byLine = new WeakMap<readonly NamedRow[], Map<string, readonly NamedRow[]>>()

function alikeIn(rows: readonly NamedRow[], line: string) {
  const groups =
    byLine.get(rows) ?? new Map(groupBy(rows, lineOf).map(({ key, items }) => [key, items] as const))
  byLine.set(rows, groups)
  return groups.get(line) ?? []
}

/** What tells a row from another one that shows the same: the remark, the disease or the end of the phone number. */
export function noteAmong(row: NamedRow, others: readonly NamedRow[]) {
  const line = lineOf(row)
  const alike = [...alikeIn(others, line), ...(row.namesakes ?? []).filter((one) => lineOf(one) === line)]
  return factsApart(namedIn(row), alike.map(namedIn), NOTES).join('，')
}
