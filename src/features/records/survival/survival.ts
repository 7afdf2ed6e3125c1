import type { ParseNode, PatientMedicalRecord } from '../api'
import { child, childrenOf, fieldText, hasChildren, listOf, readTree, textOf } from '../tree'

export const ALIVE = '生存中'
export const DEAD = '已死亡'
export const OTHER = '其他'

/** What a survival record says about the patient at one time: alive or dead. */
export interface SurvivalEntry {
  record: PatientMedicalRecord
  /** The index of the entry's tree among the root nodes of the survival record. */
  place: number
  /** The tree of the survival entry; undefined when the record could not be read. */
  root?: ParseNode
  status: string
  /** The day of the follow-up, else the day on which the record was made. */
  day: string
  facts: { name: string; value: string }[]
  pictures: string[]
}

/** The key under which the unsaved answers about a survival entry, or about a new one, are stored. */
export const draftNameOf = (patientId: string, edited?: SurvivalEntry) =>
  `survival-${patientId}-${edited ? `${edited.record.id}-${edited.place}` : 'new'}`

/**
 * The patient's status in a survival record: 生存中 or 已死亡. A record without this field comes from a form that records
 * only deaths.
 */
export const statusOf = (root: ParseNode) => (child(root, '生存状态') ? fieldText(root, '生存状态') : DEAD)

const isPictures = ({ controlType, title }: ParseNode) => controlType === 'Picture' || title === '上传图片'

export const picturesIn = (root: ParseNode | undefined) => childrenOf(root).filter(isPictures).flatMap(listOf)

/** The text that was typed into a field for the answer "其他". */
export const otherText = (field: ParseNode | undefined) => field?.childrenValue || fieldText(field, OTHER)

function shownValue(field: ParseNode) {
  const answer = textOf(field)
  if (answer === OTHER) return [answer, otherText(field)].filter(Boolean).join('：')
  return (!child(field, OTHER) && field.childrenValue) || answer
}

/** A survival entry's tree as it is shown. If the patient lives, it leaves out what the entry still holds about a death. */
export function shownTree(root: ParseNode): ParseNode {
  const isShown = ({ title }: ParseNode) => title === '生存状态' || title === '随访日期'
  return statusOf(root) === ALIVE ? { ...root, children: childrenOf(root).filter(isShown) } : root
}

/** The survival entries of a record: one for each root node with fields, and at least one. */
export function survivalEntries(record: PatientMedicalRecord): SurvivalEntry[] {
  const trees = readTree(record)
  const roots = trees.filter(hasChildren)
  const madeOn = record.createTime || record.diagnosisTime || ''
  if (!roots.length)
    return [{ record, place: 0, status: '', day: madeOn.slice(0, 10), facts: [], pictures: [] }]
  return roots.map((root) => {
    const shown = shownTree(root)
    const fields = childrenOf(shown).filter((field) => !isPictures(field))
    return {
      record,
      place: trees.indexOf(root),
      root,
      status: statusOf(root),
      day: (fieldText(root, '随访日期') || madeOn).slice(0, 10),
      facts: fields.map((field) => ({ name: field.title ?? '', value: shownValue(field) })),
      pictures: picturesIn(shown),
    }
  })
}

export function newestFirst(entries: readonly SurvivalEntry[]) {
  const timeOf = ({ day, record }: SurvivalEntry) => `${day} ${record.createTime ?? ''}`
  return [...entries].sort((a, b) => timeOf(b).localeCompare(timeOf(a)))
}
