import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { Category } from '@/common/categories'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { latestOnly } from '@/common/latest'
import { toggled } from '@/common/lists'
import { msg } from '@/runtime/toast'
import { noFilter, usePatientListStore, type PatientFilter, type TagGroupFilter } from '@/store/patientList'
import type { Drug } from '../api'
import { loadIllnesses } from '../illnesses'
import { ALL_STATUSES } from '../listQuery'
import {
  agesReversed,
  chosenDiseases,
  criteriaGroups,
  DISEASE,
  fromTagGroups,
  noChoice,
  toTagGroups,
  type Choice,
  type DayRange,
} from './criteria'

interface StatusOption {
  name: string
  value: string
  active?: boolean
  disabled?: boolean
}

interface Options {
  /** The choice goes into the store's filter, which the patients tab reads, and not into one of its own. */
  shared?: boolean
  /** Shows the section "管理状态". */
  hidefilter?: boolean
  showSurvivalState?: boolean
  newOptions?: StatusOption[]
  /** Items that are chosen as soon as the groups have come. */
  initActive?: { parentName: string; name: string }[]
  /** Narrows the groups to those of one disease. */
  cancerType?: () => string
}

const STATUS_OPTIONS: StatusOption[] = [
  { name: '管理中', value: 'Bind', active: true },
  { name: '已转移', value: 'Transfer' },
  { name: '已解绑', value: 'UnBind' },
]

export type Screening = ReturnType<typeof useScreening>

/**
 * The state behind `SelectScreening`. A list puts `tagGroups` into its query, and takes diseases, statuses
 * and survival from `filter`; both follow each change in the drawer.
 */
export function useScreening(options: Options = {}) {
  const {
    hidefilter = true,
    showSurvivalState = true,
    newOptions = STATUS_OPTIONS,
    initActive = [],
  } = options
  const store = options.shared ? usePatientListStore() : undefined
  const filter: PatientFilter = store ?? reactive(noFilter())

  /** Empty until they have come, and with them the `initActive` choice. */
  const groups = shallowRef<Category[]>([])
  const choice = ref(noChoice())
  const statuses = ref(newOptions.filter(({ active }) => active).map(({ value }) => value))
  /** The chosen values of `isDeath`. */
  const survival = ref<boolean[]>([])
  /** The criteria as last reported; null after a reset. */
  const tagGroups = shallowRef<TagGroupFilter[] | null>([])

  const criteria = computed(() => toTagGroups(groups.value, choice.value))
  const diseases = computed(() => chosenDiseases(groups.value, choice.value))
  const diseaseGroup = computed(() => groups.value.find(({ name }) => name === DISEASE))
  const checkboxNum = computed(
    () =>
      criteria.value.length +
      [diseases.value.length, hidefilter, survival.value.length].filter(Boolean).length,
  )
  const isActive = computed(
    () =>
      !!(filter.filters.length || tagGroups.value?.length || filter.diseases?.length) ||
      filter.isDeath !== undefined ||
      statuses.value.some((status) => status !== 'Bind'),
  )

  function report(change: Partial<Choice> = {}) {
    Object.assign(choice.value, change)
    filter.filters = tagGroups.value = criteria.value
    if (diseaseGroup.value) filter.diseases = diseases.value
  }

  const beginGroups = latestOnly()
  async function getTags() {
    const isLatest = beginGroups()
    const cancerType = options.cancerType?.() ?? ''
    const reply = await request(
      '/category/list',
      {
        query: { groupType: 'Tag', categoryType: 'Patient', isVevaruShow: true, cancerType },
        page: 1,
        size: 100,
      },
      { showError: false },
    ).catch(ignoreNetworkError)
    if (!reply?.success || !isLatest()) return
    if (groups.value.length) Object.assign(choice.value, { itemIds: {}, ranges: {} })
    groups.value = criteriaGroups(reply.list ?? [])
    if (initActive.length) chooseInitial()

    const illnesses = await loadIllnesses()
    if (!illnesses || !isLatest()) return
    const children = illnesses.map(({ title, description }) => ({ id: title, name: description || title }))
    groups.value = groups.value.map((group) => (group.name === DISEASE ? { ...group, children } : group))
  }

  function chooseInitial() {
    for (const { parentName, name } of initActive) {
      const group = groups.value.find((each) => each.name === parentName)
      const item = group?.children?.find((each) => each.name === name)
      if (group && item) (choice.value.itemIds[group.id] ??= []).push(item.id)
    }
    tagGroups.value = criteria.value
  }

  function forget() {
    choice.value = noChoice()
    statuses.value = ['Bind']
    survival.value = []
    tagGroups.value = null
  }

  void getTags()
  watch(
    () => options.cancerType?.(),
    () => {
      // At once, or the diseases chosen here would still outrank the one just picked.
      filter.diseases = undefined
      return getTags()
    },
    { flush: 'sync' },
  )
  // Another screen may empty the shared filter: the chips follow.
  store?.$onAction(({ name }) => name === 'setCleanAll' && forget())
  // Diseases that were set before the groups came, as from a saved query.
  watch(diseaseGroup, (group) => group && (choice.value.itemIds[group.id] ??= filter.diseases ?? []))

  return reactive({
    hidefilter,
    showSurvivalState,
    newOptions,
    filter,
    groups,
    choice,
    statuses,
    survival,
    tagGroups,
    checkboxNum,
    isActive,

    toggleItem(groupId: string, itemId: string) {
      choice.value.itemIds[groupId] = toggled(choice.value.itemIds[groupId] ?? [], itemId)
      report()
    },
    setRange: (groupId: string, range: DayRange) =>
      report({ ranges: { ...choice.value.ranges, [groupId]: range } }),
    setDrugRange: (drugRange: DayRange) => report({ drugRange }),
    setDrugs(drugs: Drug[]) {
      if (drugs.length) filter.statusList = ALL_STATUSES
      report({ drugs })
    },
    /** Ages are reported with the next change, or on confirming. */
    setAge(side: 'ageBegin' | 'ageEnd', text: string) {
      choice.value[side] = text
    },
    toggleSurvival(isDeath: boolean) {
      survival.value = toggled(survival.value, isDeath)
      filter.isDeath = survival.value.length === 1 ? survival.value[0] : undefined
      if (isDeath && survival.value.includes(true)) filter.statusList = ALL_STATUSES
      else if (!survival.value.length) filter.statusList = statuses.value
    },
    toggleStatus(status: string) {
      const wanted = toggled(statuses.value, status)
      if (wanted.length)
        statuses.value = newOptions.map(({ value }) => value).filter((each) => wanted.includes(each))
      else msg('管理状态必选，请至少选择一个选项')
      filter.statusList = statuses.value
    },
    /** False while the ages are in the wrong order. */
    confirm() {
      if (agesReversed(choice.value) && Number(choice.value.ageEnd) > 0) return false
      report()
      if (statuses.value.length) filter.statusList = statuses.value
      return true
    },
    /** Empties the whole filter, groups and tags included. */
    reset() {
      forget()
      Object.assign(filter, noFilter())
    },
    /** Marks what the filter already holds. */
    setOption() {
      choice.value = fromTagGroups(filter.filters, choice.value)
    },
    /** Starts from the criteria of a saved query. */
    initSelect(saved?: TagGroupFilter[] | null) {
      filter.filters = tagGroups.value = saved ?? []
      choice.value = fromTagGroups(filter.filters, choice.value)
    },
  })
}
