import { getSex } from '@/common/clinicalText'
import { halfWidth } from '@/common/text'
import type { PatientLook } from './api'

/** A patient, or a row that is about one. */
type Named = Pick<PatientLook, 'name' | 'sex' | 'sexDesc' | 'age'> & { patientName?: string }

const SHOWN = 3

const nameIn = (row?: Named) => row?.patientName ?? row?.name
/** Two names that look the same are the same. */
const looksOf = (row: Named) => halfWidth(nameIn(row) ?? '')
const factsIn = (row: Named) => factsOf(row).join('，')

/** Sex and age, as far as they are known. */
export function factsOf({ sex, sexDesc, age }: Named) {
  return [sexDesc || (sex && getSex(sex)), age != null && `${age}岁`].filter(Boolean)
}

/** Whom a question is about: with sex and age, "王秀英（女，58岁）", where somebody else on the screen has that name. */
export function nameAmong(row: Named | undefined, others: readonly (Named | undefined)[]): string {
  const name = nameIn(row)
  if (!row || !name) return '该患者'
  const facts = factsIn(row)
  const isShared = others.some(
    (other) => other && looksOf(other) === looksOf(row) && factsIn(other) !== facts,
  )
  return isShared && facts ? `${name}（${facts}）` : name
}

/** Whom a question or a form is about: "石决明、陈广白、沈南星等14人". */
export function namesOf(rows: readonly { patient?: Named }[], others = rows) {
  const everybody = others.map(({ patient }) => patient)
  const names = rows.slice(0, SHOWN).map(({ patient }) => nameAmong(patient, everybody))
  return names.join('、') + (rows.length > SHOWN ? `等${rows.length}人` : '')
}
