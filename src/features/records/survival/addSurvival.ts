import { create } from '@/common/server/create'
import { write } from '@/common/server/write'
import type { PatientMedicalRecord, RecordModel } from '../api'
import { loadRecords } from '../loadRecords'
import { fieldText, readTree } from '../tree'
import { DEAD, statusOf, survivalEntries } from './survival'

const LOADING = { showLoading: true }

/**
 * An entry of a stored survival record, in the form of a record of its own, so that a new one can be compared with it.
 */
export interface StoredSurvival extends Pick<PatientMedicalRecord, 'id' | 'createTime' | 'createUserName'> {
  parseResult: string
  record: PatientMedicalRecord
  place: number
}

type Entry = Pick<StoredSurvival, 'parseResult'> | RecordModel
const rootOf = (entry: Entry) => readTree(entry)[0]

const isDeath = (entry: Entry) => {
  const root = rootOf(entry)
  return !!root && statusOf(root) === DEAD
}

/**
 * Whether two survival entries are about the same fact: the patient's death, or the state of a living patient on one
 * day.
 */
const isSame = (one: Entry, other: Entry) =>
  isDeath(one)
    ? isDeath(other)
    : !isDeath(other) && fieldText(rootOf(one), '随访日期') === fieldText(rootOf(other), '随访日期')

function textOf(entry: Entry & { createUserName?: string }) {
  const root = rootOf(entry)
  const facts = (isDeath(entry) ? ['死亡日期', '死亡原因'] : ['随访日期']).map((title) =>
    fieldText(root, title),
  )
  return [root && statusOf(root), ...facts, entry.createUserName].filter(Boolean).join('，')
}

export const updateSurvival = (model: RecordModel) =>
  write('/patient/medical-record/update', { model }, LOADING)

/**
 * Adds a survival record. If the patient's death is recorded already, `join` can merge the new answers into that
 * record.
 */
export const addSurvival = (model: RecordModel, join: (stored: StoredSurvival) => Promise<boolean>) =>
  create(
    '/patient/medical-record/add',
    { model },
    {
      async rows() {
        const host = { role: 'doctor', patientId: model.patientId ?? '' } as const
        const records = await loadRecords(host, 'DeathCertificate')
        return records?.flatMap(survivalEntries).flatMap(({ record, root, place }): StoredSurvival[] => {
          const { id, createTime, createUserName } = record
          return root
            ? [{ id, createTime, createUserName, parseResult: JSON.stringify([root]), record, place }]
            : []
        })
      },
      isSame,
      update: (id) => updateSurvival({ ...model, id }),
      shared: isDeath(model) ? { join, textOf } : undefined,
    },
    LOADING,
  )
