import { getSex } from '@/common/clinicalText'
import { nameWithFacts } from '@/common/namesakes'
import type { PatientLook } from './api'

/** A patient, or a row that is about one. */
type Named = Pick<PatientLook, 'name' | 'sex' | 'sexDesc' | 'age' | 'disease'> & {
  patientName?: string
  remark?: string
}

const SHOWN = 3

const namedIn = ({ patient, remark }: { patient?: Named; remark?: string }) => ({ ...patient, remark })

/** Sex and age, as far as they are known. */
export function factsOf({ sex, sexDesc, age }: Named) {
  return [sexDesc || (sex && getSex(sex)), age != null && `${age}岁`].filter(Boolean)
}

/**
 * Whom a question is about. Where somebody else on the screen has that name, it stands with sex and age, "王秀英（女，58岁）",
 * and where these are the same too, with the remark or else the disease.
 */
export function nameAmong(row: Named | undefined, others: readonly (Named | undefined)[]): string {
  const known = others.filter((other) => other !== undefined)
  const name = nameWithFacts(row ?? {}, known, ({ patientName, name }) => patientName ?? name, [
    (each) => factsOf(each).join('，'),
    ({ remark }) => remark,
    ({ disease }) => disease,
  ])
  return name || '该患者'
}

/** Whom a question or a form is about: "石决明、陈广白、沈南星等14人". */
export function namesOf(rows: readonly { patient?: Named; remark?: string }[], others = rows) {
  const everybody = others.map(namedIn)
  const names = rows.slice(0, SHOWN).map((row) => nameAmong(namedIn(row), everybody))
  return names.join('、') + (rows.length > SHOWN ? `等${rows.length}人` : '')
}
