import { dayOf, midnightOf } from '@/common/dates'
import { numberFault } from '@/common/numbers'
import type { Fault } from '@/runtime/fault'
import type { TagGroupFilter } from '@/store/patientList'
import type { ScreeningDrug } from '../api'
import type { OwnCriterion, Section } from './sections'

/** A range of days, each as "YYYY-MM-DD". A side is null once the doctor has cleared it. */
export interface DayRange {
  start?: string | null
  end?: string | null
}

/** What is chosen in the screening drawer. Items and ranges are kept by the id of their section. */
export interface ScreeningChoice {
  itemIds: Record<string, string[]>
  ranges: Record<string, DayRange>
  drugs: Pick<ScreeningDrug, 'id' | 'parentId'>[]
  drugRange: DayRange
  ageBegin: string
  ageEnd: string
}

export const noChoice = (): ScreeningChoice => ({
  itemIds: {},
  ranges: {},
  drugs: [],
  drugRange: {},
  ageBegin: '',
  ageEnd: '',
})

export const AGE_FIELDS = {
  ageBegin: { label: '最小年龄', digits: 3 },
  ageEnd: { label: '最长年龄', digits: 3 },
}
const AGE_RANGE: OwnCriterion = 'ageRange'
const OF_SUMMARIES: OwnCriterion[] = ['patientBindTime', 'patientActivity']

/** The part of the chosen criteria that a weekly summary may have set, as a text to compare. */
export const summaryPart = ({ itemIds, ranges }: ScreeningChoice) =>
  JSON.stringify(OF_SUMMARIES.map((id) => [itemIds[id] ?? [], ranges[id]?.start, ranges[id]?.end]))

const timesOf = ({ start, end }: DayRange) => ({
  startTime: start && midnightOf(start),
  endTime: end && `${end} 23:59:59`,
})

function itemCriteria({ id, items = [] }: Section, choice: ScreeningChoice): TagGroupFilter[] {
  const tagIds = items.map((item) => item.id).filter((itemId) => choice.itemIds[id]?.includes(itemId))
  const { startTime = null, endTime = null } = timesOf(choice.ranges[id] ?? {})
  if (!(tagIds.length || startTime || endTime)) return []
  return [{ tagGroupId: id, tagIds: tagIds.length ? tagIds : null, startTime, endTime }]
}

function drugCriteria({ drugs, drugRange }: ScreeningChoice): TagGroupFilter[] {
  const { startTime = '', endTime = '' } = timesOf(drugRange)
  return [...new Set(drugs.map((drug) => drug.parentId))].map((tagGroupId) => ({
    tagGroupId,
    tagIds: drugs.filter((drug) => drug.parentId === tagGroupId).map((drug) => drug.id),
    startTime,
    endTime,
    name: '药物',
    drug: true,
  }))
}

function ageCriteria(choice: ScreeningChoice): TagGroupFilter[] {
  const ages = { ageBegin: Number(choice.ageBegin) || null, ageEnd: Number(choice.ageEnd) || null }
  if ((!ages.ageBegin && !ages.ageEnd) || agesFault(choice)) return []
  return [{ tagGroupId: AGE_RANGE, tagIds: [], startTime: null, endTime: null, ...ages }]
}

/**
 * Turns what is chosen in the drawer into the criteria of a query for patients, as far as these sections offer it.
 * Diseases have a query field of their own.
 */
export const toTagGroups = (sections: Section[], choice: ScreeningChoice) => [
  ...sections.flatMap((section) => (section.kind === 'items' ? itemCriteria(section, choice) : [])),
  ...drugCriteria(choice),
  ...ageCriteria(choice),
]

/** Turns the criteria of a query for patients back into what is chosen in the drawer. */
export function fromTagGroups(criteria: TagGroupFilter[]): ScreeningChoice {
  const choice = noChoice()
  for (const { tagGroupId: id, tagIds, startTime, endTime, ...rest } of criteria) {
    const range = { start: startTime && dayOf(startTime), end: endTime && dayOf(endTime) }
    if (rest.drug) {
      choice.drugs.push(...(tagIds ?? []).map((drugId) => ({ id: drugId, parentId: id })))
      choice.drugRange = range
    } else if (id === AGE_RANGE) {
      choice.ageBegin = String(rest.ageBegin ?? '')
      choice.ageEnd = String(rest.ageEnd ?? '')
    } else {
      choice.itemIds[id] = tagIds ?? []
      choice.ranges[id] = range
    }
  }
  return choice
}

const span = (from: unknown, to: unknown, unit = '') => {
  if (from && to) return `${from}～${to}${unit}`
  return from ? `${from}${unit}起` : to ? `至${to}${unit}` : ''
}

/** A criterion in the words of the drawer: "EGFR突变", "40～60岁". */
export function criterionName(criterion: TagGroupFilter, sections: Section[], drugs: ScreeningDrug[]) {
  const { tagGroupId, tagIds, startTime, endTime, ageBegin, ageEnd, drug } = criterion
  if (tagGroupId === AGE_RANGE) return span(ageBegin, ageEnd, '岁')
  const section = sections.find(({ id }) => id === tagGroupId)
  const items = (drug ? drugs : section?.items)?.filter(({ id }) => tagIds?.includes(id)) ?? []
  const what = items.map(({ name }) => name).join('、') || section?.title || (drug ? '药物' : '筛选条件')
  return what + span(startTime && dayOf(startTime), endTime && dayOf(endTime))
}

/** Why the day can't be the start or the end of the range. Undefined if it can. */
export function rangeFault({ start, end }: DayRange, side: keyof DayRange, day: string) {
  if (side === 'start' && end && day >= end) return '开始时间不得大于结束时间'
  if (side === 'end' && start && day <= start) return '结束时间不得小于开始时间'
  return undefined
}

export function agesFault(ages: Pick<ScreeningChoice, keyof typeof AGE_FIELDS>): Fault | undefined {
  for (const field of ['ageBegin', 'ageEnd'] as const) {
    const text = numberFault(AGE_FIELDS[field], ages[field])
    if (text) return { field, text }
  }
  if (Number(ages.ageEnd) > 0 && Number(ages.ageEnd) < Number(ages.ageBegin))
    return { field: 'ageEnd', text: '最长年龄不能小于最小年龄' }
}
