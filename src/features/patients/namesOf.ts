import { getSex } from '@/common/clinicalText'
import { groupBy } from '@/common/grouping'
import { factsApart, comparableName, nameWithFacts } from '@/common/namesakes'
import type { PatientLook } from './api'

/** The data that tell one patient from another, taken from the patient or from a row about the patient. */
type Named = Pick<PatientLook, 'name' | 'sex' | 'sexDesc' | 'age' | 'disease' | 'phoneNo'> & {
  patientName?: string
  remark?: string
}

const SHOWN = 3

/** The end of a patient's phone number, such as "电话尾号0001". Two patients who were just added may differ in it alone. */
export const phoneEndOf = ({ phoneNo }: Pick<Named, 'phoneNo'>) => phoneNo && `电话尾号${phoneNo.slice(-4)}`

export interface NamedRow {
  patient?: Named
  remark?: string
  /** Patients of the same name who were in the list when this row was ticked. */
  namesakes?: readonly NamedRow[]
}

const namedIn = ({ patient, remark }: NamedRow): Named => ({ remark, ...patient })

/** Sex and age, as far as they are known. */
export function factsOf({ sex, sexDesc, age }: Named) {
  return [sexDesc || (sex && getSex(sex)), age != null && `${age}岁`].filter(Boolean)
}

const nameIn = ({ patientName, name }: Named) => patientName ?? name
const sexAndAge = (row: Named) => factsOf(row).join('，')
const NOTES = [({ remark }: Named) => remark, ({ disease }: Named) => disease, phoneEndOf]

/**
 * A patient's name in a question. If somebody else on the screen has the same name, sex and age are added:
 * "王秀英（女，58岁）". If these are the same too, the remark, the disease or the end of the phone number is added.
 */
export function distinctPatientName(row: Named | undefined, others: readonly (Named | undefined)[]): string {
  const known = others.filter((other) => other !== undefined)
  return nameWithFacts(row ?? {}, known, nameIn, [sexAndAge, ...NOTES]) || '该患者'
}

/** The names of several patients in a question or a form: "石决明、陈广白、沈南星等14人". */
export function namesOf(rows: readonly NamedRow[], others = rows) {
  const names = rows
    .slice(0, SHOWN)
    .map((row) => distinctPatientName(namedIn(row), [...others, ...(row.namesakes ?? [])].map(namedIn)))
  return names.join('、') + (rows.length > SHOWN ? `等${rows.length}人` : '')
}

/** The patient's name, sex and age, as a list shows them. */
export const lineOf = ({ patient = {} }: NamedRow) =>
  `${comparableName(nameIn(patient))}${sexAndAge(patient)}`

/**
 * Cache: the rows of a list, grouped by what they show. Each row looks for others that look alike, so the list is
 * grouped only once.
 */
const byLine = new WeakMap<readonly NamedRow[], Map<string, readonly NamedRow[]>>()

function alikeIn(rows: readonly NamedRow[], line: string) {
  const groups =
    byLine.get(rows) ?? new Map(groupBy(rows, lineOf).map(({ key, items }) => [key, items] as const))
  byLine.set(rows, groups)
  return groups.get(line) ?? []
}

/** Tells apart two rows that show the same name, sex and age: by remark, disease or the end of the phone number. */
export function distinctionAmong(row: NamedRow, others: readonly NamedRow[]) {
  const line = lineOf(row)
  const alike = [...alikeIn(others, line), ...(row.namesakes ?? []).filter((one) => lineOf(one) === line)]
  return factsApart(namedIn(row), alike.map(namedIn), NOTES).join('，')
}
