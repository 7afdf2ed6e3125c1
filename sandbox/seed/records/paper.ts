import type { Attachment, ParseNode } from '@/features/records/api'
import type { World } from '../../world'
import { reportSheet } from '../pictures'
import type { StoredRecord } from './record'

const answerOf = ({ value, unitValue }: ParseNode) => (value ? `${value} ${unitValue ?? ''}` : '')

function linesOf(node: ParseNode): (string | string[])[] {
  const children = node.children ?? []
  const [result, name] = ['检查结果', '肿瘤标志物名称'].map((title) =>
    children.find((field) => field.title === title),
  )
  if (result) return [[String(name?.value ?? node.title), answerOf(result)]]
  return [...(node.value ? [`${node.title}：${answerOf(node)}`] : []), ...children.flatMap(linesOf)]
}

export const pictureAttachment = (picture: string): Attachment => ({ type: 'Picture', picture })

/** A recognised record with the paper report that it was read from, which says what its tree says. */
export function withPaper(world: World, record: StoredRecord): StoredRecord {
  if (record.createType !== 'OCR') return record
  const { id, parseResult = '[]', parseTemplateName, diagnosisTime } = record
  const lines = (JSON.parse(parseResult) as ParseNode[]).flatMap(linesOf)
  const sheet = reportSheet(world, `${parseTemplateName}报告单`, [`报告日期：${diagnosisTime}`, ...lines])
  return {
    ...record,
    attachment: JSON.stringify([pictureAttachment(sheet)]),
    recordReportInfo: JSON.stringify({ 医院: '示例医院', 科室: '肿瘤内科', 报告日期: diagnosisTime }),
    medicalRawId: `upload-${id}`,
    pwoId: `pwo-${id}`,
  }
}
