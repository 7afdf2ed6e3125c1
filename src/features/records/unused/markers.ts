import { getUnit } from '@/common/clinicalText'
import { readResult } from '@/common/results/labResults'
import { answerWithUnit } from '@/common/results/measures'
import type { ParseNode, PatientMedicalRecord } from '../api'
import { child, childrenOf, fieldText, readTree, textOf } from '../tree'

function rowOf(field: ParseNode) {
  const { figure } = readResult({ value: textOf(field), unit: getUnit(field) })
  const isPlain = field.title === '定量结果' && !figure?.words && figure?.from === figure?.to
  const value = (isPlain && figure?.to.toFixed(2)) || textOf(field)
  const label = field.title === '选择标志物' ? '标志物' : (field.title ?? '')
  return { label, value: value && answerWithUnit(value, getUnit(field)) }
}

/** Reads the mutation and neoantigen burden (TMB, TNB) from a record whose test method is a repeated group. */
export function readMarkers(record: PatientMedicalRecord) {
  const entries = readTree(record)
    .map((root) => child(root, '检测方法'))
    .filter((method) => method?.controlType === 'MultiBlock')
    .flatMap(childrenOf)
  return {
    record,
    rows: entries.flatMap(childrenOf).map(rowOf),
    points: entries.map((entry) => ({
      title: fieldText(entry, '选择标志物', '标志物'),
      value: fieldText(entry, '定量结果'),
      unit: '个/Mb',
      day: record.diagnosisTime ?? '',
      createTime: record.createTime,
      isAnswer: true,
    })),
  }
}
