import type { Component } from 'vue'
import IconActivity from '~icons/tabler/activity'
import IconAge from '~icons/tabler/cake'
import IconCalendar from '~icons/tabler/calendar-time'
import IconGene from '~icons/tabler/dna-2'
import IconFiling from '~icons/tabler/folder'
import IconSex from '~icons/tabler/gender-bigender'
import IconSurvival from '~icons/tabler/heartbeat'
import IconDisease from '~icons/tabler/lungs'
import IconSubtype from '~icons/tabler/microscope'
import IconDrug from '~icons/tabler/pill'
import IconStage from '~icons/tabler/stairs-up'
import IconStatus from '~icons/tabler/user-check'
import IconTreatment from '~icons/tabler/vaccine'
import type { Category } from '@/common/categories'
import type { Illness } from '../api'

/** A section of the screening drawer. Each section of the kind `items` is one criterion, with the section's id. */
export interface Section {
  id: string
  title: string
  kind: 'disease' | 'items' | 'drugs' | 'ages' | 'survival' | 'status'
  icon?: Component
  items?: { id: string; name: string }[]
  /** How the doctor enters a period for this criterion, if one can be entered. */
  range?: 'calendar' | 'days'
  /** Whether the section is marked as new, as long as the server asks for such marks. */
  isNew?: boolean
}

type Look = Pick<Section, 'icon' | 'range'> & { kind?: 'disease' }

/**
 * The icon and the kind of period for each group of criteria that the server sends. The app doesn't know their ids, so
 * it finds them by title. Groups with other titles have no icon.
 */
const SERVED = {
  疾病: { icon: IconDisease, kind: 'disease' },
  基因: { icon: IconGene },
  分型: { icon: IconSubtype, range: 'days' },
  治疗方式: { icon: IconTreatment, range: 'days' },
  分期: { icon: IconStage, range: 'days' },
  建档: { icon: IconFiling, range: 'calendar' },
} satisfies Record<string, Look>
export type ServerSectionTitle = keyof typeof SERVED

type Own = Record<string, Omit<Section, 'id'>>

/**
 * The app's own sections of the drawer, between those from the server. To add a criterion, begin here: the type check
 * then names the other places to change.
 */
const MIDDLE = {
  drugs: { title: '药物', kind: 'drugs', icon: IconDrug },
  sexList: {
    title: '患者性别',
    kind: 'items',
    icon: IconSex,
    items: [
      { id: 'Man', name: '男' },
      { id: 'Woman', name: '女' },
    ],
  },
  ageRange: { title: '患者年龄', kind: 'ages', icon: IconAge },
  survival: { title: '生存状态', kind: 'survival', icon: IconSurvival },
  patientBindTime: {
    title: '绑定时间',
    kind: 'items',
    icon: IconCalendar,
    range: 'calendar',
    isNew: true,
  },
} satisfies Own

const LAST = {
  patientActivity: {
    title: '患者活跃度',
    kind: 'items',
    icon: IconActivity,
    items: [
      { id: 'noImMessae', name: '未沟通' },
      { id: 'noMedical', name: '未上传病历' },
    ],
    range: 'calendar',
    isNew: true,
  },
  status: { title: '管理状态', kind: 'status', icon: IconStatus },
} satisfies Own

type CriterionOf<Sections extends Own> = {
  [Id in keyof Sections]: Sections[Id]['kind'] extends 'items' | 'ages' ? Id : never
}[keyof Sections]
/** The ids of the app's own criteria in a query. Sections that are not listed here have query fields of their own. */
export type OwnCriterion = CriterionOf<typeof MIDDLE> | CriterionOf<typeof LAST>

const own = (sections: Own): Section[] =>
  Object.entries(sections).map(([id, section]) => ({ id, ...section }))

/**
 * The section of the drawer for a group of criteria from the server. Diseases come from the dictionary, `illnesses`, or
 * from the group if the dictionary could not be loaded.
 */
function served({ id, name: title, children: items }: Category, illnesses?: Illness[]): Section {
  const look: Look | undefined = SERVED[title as ServerSectionTitle]
  if (look?.kind !== 'disease') return { id, title, kind: 'items', items, ...look }
  // `diseases` in a query holds titles, so the title is the id here.
  const diseases =
    illnesses?.map((each) => ({ id: each.title, name: each.description || each.title })) ??
    items?.map(({ name }) => ({ id: name, name }))
  return { id, title, items: diseases, ...look, kind: 'disease' }
}

/**
 * The sections of the drawer from top to bottom. The server's groups keep their order, except that the first one, 患者来源,
 * is left out, and the one for drugs is replaced by a search.
 */
export function sectionsOf(categories: Category[], illnesses?: Illness[]): Section[] {
  const shown = (groups: Category[]) =>
    groups.filter(({ name }) => !name.includes('药物')).map((group) => served(group, illnesses))
  return [...shown(categories.slice(1, 5)), ...own(MIDDLE), ...shown(categories.slice(5)), ...own(LAST)]
}

/** The sections that are offered if the server's groups could not be loaded. */
export const FALLBACK_SECTIONS = own({ status: LAST.status })
