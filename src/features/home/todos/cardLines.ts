import { momentText } from '@/common/dates'
import type { DailyTodo, InquiryTodo, ProjectCase } from './api'

/** The lines on the card of a to-do: each text by its label. */
export type CardLines = Record<string, string | undefined>

/** Finds texts such as "3天前", which change without an edit. */
const AGE = /刚刚|[今昨前]天|\d+\s*(秒|分钟|小时|天|周|个?月|年)前/g
/**
 * The lines of a card without texts such as "3天前". They are compared to see whether the card has changed since the
 * doctor saw it.
 */
export const linesWithoutAge = (lines: CardLines) =>
  Object.entries(lines).map(([label, line]) => [label, line?.replace(AGE, '')])

const dated = (date = '', what = '') => (date || what ? `${date}  ${what}` : '无')

export const inquiryLines = (row: InquiryTodo): CardLines => ({
  '订单编号：': row.outTradeNo,
  '病情描述：': row.chiefComplaint,
  '问诊时间：': momentText(row.confirmDateStr),
  '问诊金额：': row.totalFeeYuan,
})

export const evaluationLines = (row: DailyTodo): CardLines => ({
  '末次治疗详情：': dated(row.lastTreatmentDate, row.lastTreatmentName),
  '末次疗效评价：': dated(row.lastEvaluation, row.lastEvaluationResult),
  '说明：': row.descTypeDesc || '无',
})

export const planLines = (row: DailyTodo): CardLines => ({ '管理计划名称：': row.remark })

export const checkLines = (row: DailyTodo): CardLines => ({
  '判定结果：': row.ruleName ? row.displayName : '无',
  '判定说明：': row.instruction || '无',
})

export function caseLines(
  { caseCode, projectName, createTime, remark }: ProjectCase,
  enrolled: boolean,
): CardLines {
  const project = `${caseCode ? `${caseCode}-` : ''}${projectName || '--'}`
  return enrolled
    ? { '所属项目：': project, '备注：': remark }
    : { '预入组项目：': project, '预入组时间：': momentText(createTime) }
}
