import { formatDate } from '@/common/dates'
import type { Fault } from '@/runtime/fault'
import type { Query } from '@/urls/useQuery'
import type { AeCodedField, AeConstants, AeRecord, AeOptionValue } from './api'

export type AeQuery = Query<'pages/patient/add-ae'>

export const AE_LABELS = {
  aeName: '不良事件名称',
  startDate: '开始日期',
  endDate: '结束日期',
  ctcaeLevel: 'CTCAE等级',
  isSae: '是否SAE',
  saeCode: 'SAE编码',
  isDrugRelate: '是否与药物相关',
  drugRelateCode: '用药研究处置方式',
  aeOutcome: '不良事件转归',
}

/**
 * Fields of an adverse event that count as one when two doctors' changes are merged: a grade belongs to its event, and
 * a code to the answer "是".
 */
export const AE_GROUPS = [
  ['aeName', 'ctcaeLevel'],
  ['isSae', 'saeCode'],
  ['isDrugRelate', 'drugRelateCode'],
]

export const optionsFor = (constants: AeConstants, field: AeCodedField) => constants[`${field}EnumList`] ?? []

export const chosenOption = (constants: AeConstants, field: AeCodedField, event: AeRecord) =>
  optionsFor(constants, field).find(({ value }) => String(value) === String(event[field]))

const CODED = ['ctcaeLevel', 'saeCode', 'drugRelateCode', 'aeOutcome'] as const

/**
 * For each coded field, the function that turns its value into the option's text. Questions about a conflict show these
 * texts.
 */
export const codeTexts = (constants: () => AeConstants) =>
  Object.fromEntries(
    CODED.map((field) => [
      field,
      (value: AeOptionValue) =>
        optionsFor(constants(), field).find((option) => String(option.value) === String(value))?.name ?? '',
    ]),
  )

/** A new event, filled in with what is known from the warning, symptom report or message that it comes from. */
export function presetEvent(query: AeQuery, constants: AeConstants): AeRecord {
  const { patientId = '', type = '', fromId = '', aeName = '', startDate = '', ctcaeLevel } = query
  const grade = optionsFor(constants, 'ctcaeLevel').find(
    ({ code }) => ctcaeLevel && String(code) === ctcaeLevel,
  )
  return {
    id: '',
    patientId,
    type,
    fromId,
    aeName,
    startDate: startDate.slice(0, 10),
    endDate: '',
    ctcaeLevel: grade?.value ?? '',
    isSae: null,
    saeCode: null,
    isDrugRelate: null,
    drugRelateCode: null,
    aeOutcome: '',
  }
}

export const withBareDays = (event: AeRecord): AeRecord => ({
  ...event,
  startDate: event.startDate?.slice(0, 10),
  endDate: event.endDate?.slice(0, 10),
})

const ENDS_TOO_EARLY = '结束日期不可早于开始日期'

/** The text that refuses a picked start or end day; undefined if the day is allowed. */
export function dayFault({ startDate, endDate }: AeRecord, field: 'startDate' | 'endDate', day: string) {
  if (day > formatDate(Date.now())) return '选择时间不能大于当前时间'
  if (field === 'startDate') return endDate && day > endDate ? '开始日期不可迟于结束日期' : undefined
  return startDate && day < startDate ? ENDS_TOO_EARLY : undefined
}

const isOpen = (answer: unknown) => (answer ?? '') === ''

/** The required fields, in the order of the form. A code is required only if its question is answered with "是". */
const NEEDED: [field: keyof AeRecord, text: string, question?: 'isSae' | 'isDrugRelate'][] = [
  ['aeName', '请选择不良事件名称'],
  ['startDate', '请选择开始日期'],
  ['ctcaeLevel', '请选择CTCAE等级'],
  ['isSae', '请选择是否SAE'],
  ['saeCode', '请选择SAE编码', 'isSae'],
  ['isDrugRelate', '请选择是否与药物相关'],
  ['drugRelateCode', '请选择用药研究处置方式', 'isDrugRelate'],
]

/**
 * The first required field of an adverse event that is still empty, with the text that asks for it. Then the last day, if
 * it comes before the first: two doctors may each have changed one of them.
 */
export function aeFault(event: AeRecord): Fault | undefined {
  const missing = NEEDED.find(([field, , question]) => (!question || event[question]) && isOpen(event[field]))
  if (missing) return { field: missing[0], text: missing[1] }
  const { startDate = '', endDate } = event
  return endDate && endDate < startDate ? { field: 'endDate', text: ENDS_TOO_EARLY } : undefined
}

/** The event without the codes whose question is answered "否". They may have been chosen before that answer. */
export const withoutHiddenCodes = (event: AeRecord): AeRecord => ({
  ...event,
  saeCode: event.isSae ? event.saeCode : null,
  drugRelateCode: event.isDrugRelate ? event.drugRelateCode : null,
})

/**
 * The event as it is saved, with the page's team. An event from a chat keeps its own team, since only that team's chat
 * shows the message. Any event keeps it if the page has no team.
 */
export const aeBody = (event: AeRecord, teamId: string): AeRecord => ({
  ...withoutHiddenCodes(event),
  teamId: (event.type === 'ChatRecord' && event.teamId) || teamId || event.teamId,
})
