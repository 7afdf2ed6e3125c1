import { getSex } from '@/common/clinicalText'
import type { PatientLook } from './api'

type Named = Pick<PatientLook, 'name' | 'age'> & { patientName?: string }

export interface NamedRow {
  patient?: Named
}

/** Sex and age, as far as they are known. */
export function factsOf({ sex, sexDesc, age }: Pick<PatientLook, 'sex' | 'sexDesc' | 'age'>) {
  return [sexDesc || (sex && getSex(sex)), age != null && `${age}岁`].filter(Boolean)
}

/** The end of a patient's phone number, such as "电话尾号0001". */
export const phoneEndOf = ({ phoneNo }: Pick<PatientLook, 'phoneNo'>) =>
  phoneNo && `电话尾号${phoneNo.slice(-4)}`

/**
 * How a question names a patient: "王秀英（58岁）". The age always shows, since a hospital has several patients of one name.
 * A `note` stands behind it: "王秀英（58岁，2026-12-30）".
 */
export function nameOf({ name, patientName = name, age }: Named = {}, note?: string) {
  const facts = [...factsOf({ age }), note].filter(Boolean).join('，')
  return (patientName || '该患者') + (facts && `（${facts}）`)
}

const SHOWN = 3

/** The names of several patients in a question or a form: "石决明（67岁）、陈广白（60岁）、沈南星（41岁）等14人". */
export function namesOf(rows: readonly NamedRow[]) {
  const names = rows.slice(0, SHOWN).map(({ patient }) => nameOf(patient))
  return names.join('、') + (rows.length > SHOWN ? `等${rows.length}人` : '')
}
