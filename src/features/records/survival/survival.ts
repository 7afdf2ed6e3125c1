import type { ParseNode, PatientMedicalRecord } from '../api'
import { child, childrenOf, fieldText, hasChildren, listOf, readTree, textOf } from '../tree'

export const ALIVE = '生存中'
export const DEAD = '已死亡'
export const OTHER = '其他'

/** What a survival record says about the patient at one time: that he lives, or has died. */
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

/**
 * The survival entries of a record: one for each root node with fields, and at least one. For a living patient, fields
 * about a death are left out.
 */
export function survivalEntries(record: PatientMedicalRecord): SurvivalEntry[] {
  const trees = readTree(record)
  const roots = trees.filter(hasChildren)
  const madeOn = record.createTime || record.diagnosisTime || ''
  if (!roots.length)
    return [{ record, place: 0, status: '', day: madeOn.slice(0, 10), facts: [], pictures: [] }]
  return roots.map((root) => {
    const status = statusOf(root)
    const fields = childrenOf(root).filter((field) =>
      status === ALIVE ? ['生存状态', '随访日期'].includes(field.title ?? '') : !isPictures(field),
    )
    return {
      record,
      place: trees.indexOf(root),
      root,
      status,
      day: (fieldText(root, '随访日期') || madeOn).slice(0, 10),
      facts: fields.map((field) => ({ name: field.title ?? '', value: shownValue(field) })),
      pictures: status === ALIVE ? [] : picturesIn(root),
    }
  })
}

export function newestFirst(entries: readonly SurvivalEntry[]) {
  const timeOf = ({ day, record }: SurvivalEntry) => `${day} ${record.createTime ?? ''}`
  return [...entries].sort((a, b) => timeOf(b).localeCompare(timeOf(a)))
}
