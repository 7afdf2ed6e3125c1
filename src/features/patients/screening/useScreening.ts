import { computed, reactive, ref, watch } from 'vue'
import type { Category } from '@/common/categories'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { toggled } from '@/common/lists'
import { useLoader } from '@/composables/useLoader'
import { msg } from '@/runtime/toast'
import { noFilter, usePatientListStore, type PatientFilter } from '@/store/patientList'
import { loadIllnesses } from '../illnesses'
import {
  agesFault,
  criteriaGroups,
  DISEASE,
  fromTagGroups,
  summaryPart,
  toTagGroups,
  type Choice,
  type DayRange,
} from './criteria'

interface StatusOption {
  name: string
  value: string
  disabled?: boolean
}

interface Options {
  /** The drawer works on the filter of the patients tab, and not on one of its own. */
  shared?: boolean
  /** Shows the section "管理状态". */
  hidefilter?: boolean
  showSurvivalState?: boolean
  newOptions?: StatusOption[]
  /** Items that are chosen as soon as the groups have come. */
  initActive?: { parentName: string; name: string }[]
}

const STATUS_OPTIONS: StatusOption[] = [
  { name: '管理中', value: 'Bind' },
  { name: '已转移', value: 'Transfer' },
  { name: '已解绑', value: 'UnBind' },
]

/** Whoever is in a group, takes a drug or has died is to be found also after leaving the team. */
const findsThoseWhoLeft = ({ groupIds, tagIds, filters, isDeath }: PatientFilter) =>
  !!(groupIds.length || tagIds.length || isDeath) || filters.some(({ drug }) => drug)

export type Screening = ReturnType<typeof useScreening>

/** The state behind `SelectScreening`. What the drawer shows is read from `filter`, which a list asks for. */
export function useScreening(options: Options = {}) {
  const {
    hidefilter = true,
    showSurvivalState = true,
    newOptions = STATUS_OPTIONS,
    initActive = [],
  } = options
  const store = options.shared ? usePatientListStore() : undefined
  const filter: PatientFilter = store ?? reactive(noFilter())

  /** The chosen values of `isDeath`; both are as good as none. */
  const survival = ref<boolean[]>([])
  /** Ages that make no range stay in their fields, and do not apply. */
  const wrongAges = ref<Pick<Choice, 'ageBegin' | 'ageEnd'>>()
  const wasReset = ref(false)
  const choice = computed<Choice>(() => ({ ...fromTagGroups(filter.filters), ...wrongAges.value }))

  const checkboxNum = computed(
    () =>
      filter.filters.length +
      [filter.diseases?.length, hidefilter, survival.value.length].filter(Boolean).length,
  )
  /** Something but a disease narrows or widens the list. */
  const isNarrowed = computed(
    () =>
      !!filter.filters.length ||
      filter.isDeath !== undefined ||
      filter.statusList.some((status) => status !== 'Bind'),
  )

  /** Only the groups of the disease that is filtered by, if it is one. */
  const cancerType = computed(() => (store && filter.diseases?.length === 1 ? filter.diseases[0] : ''))
  const loader = useLoader(
    async () => {
      const query = {
        groupType: 'Tag',
        categoryType: 'Patient',
        isVevaruShow: true,
        cancerType: cancerType.value,
      } as const
      const quiet = { showError: false }
      const [reply, illnesses] = await Promise.all([
        request('/category/list', { query, page: 1, size: 100 }, quiet).catch(ignoreNetworkError),
        loadIllnesses(),
      ])
      if (!reply?.success) return undefined
      const children = illnesses?.map(({ title, description }) => ({ id: title, name: description || title }))
      return criteriaGroups(reply.list ?? []).map((group) =>
        group.name === DISEASE && children ? { ...group, children } : group,
      )
    },
    { immediate: false },
  )
  const groups = computed(() => loader.data || [])

  function change(wanted: Partial<Choice> = {}) {
    const next = { ...choice.value, ...wanted }
    if (summaryPart(next) !== summaryPart(choice.value)) filter.skipSource = ''
    filter.filters = toTagGroups(groups.value, next)
    wasReset.value = false
  }

  function toggleItem(group: Category, itemId: string) {
    if (group.name === DISEASE) filter.diseases = toggled(filter.diseases ?? [], itemId)
    else {
      const { itemIds } = choice.value
      change({ itemIds: { ...itemIds, [group.id]: toggled(itemIds[group.id] ?? [], itemId) } })
    }
  }

  function chooseInitial() {
    for (const { parentName, name } of initActive) {
      const group = groups.value.find((each) => each.name === parentName)
      const item = group?.children?.find((each) => each.name === name)
      if (group && item) toggleItem(group, item.id)
    }
  }

  function forget() {
    survival.value = []
    wrongAges.value = undefined
  }

  watch(() => loader.data, chooseInitial, { once: true, flush: 'sync' })
  let loading: Promise<unknown> = loader.reload()
  // What another disease does not offer could not be seen in the drawer.
  watch(
    cancerType,
    () => (loading = loader.reload().then((came) => came && filter.filters.length && change())),
    {
      flush: 'sync',
    },
  )
  const everyStatus = newOptions.filter(({ disabled }) => !disabled).map(({ value }) => value)
  /** What was chosen before the filter widened to every status. */
  let formerStatuses = ['Bind']
  watch(
    () => findsThoseWhoLeft(filter),
    (widens, widened) => {
      if (widened === false) formerStatuses = filter.statusList
      if (widens || widened) filter.statusList = widens ? everyStatus : formerStatuses
    },
    { flush: 'sync', immediate: true },
  )
  // Another screen may empty the shared filter.
  store?.$onAction(({ name }) => name === 'setCleanAll' && forget())

  return reactive({
    hidefilter,
    showSurvivalState,
    newOptions,
    filter,
    loader,
    groups,
    choice,
    survival,
    /** The criteria as a picker sends them; null after a reset. */
    tagGroups: computed(() => (wasReset.value ? null : filter.filters)),
    checkboxNum,
    isNarrowed,
    isActive: computed(() => isNarrowed.value || !!filter.diseases?.length),

    /** Resolves when no criterion is left that the disease does not offer. */
    settled: () => (filter.filters.length ? loading : undefined),
    toggleItem,
    chosenIn: (group: Category) =>
      group.name === DISEASE ? filter.diseases : choice.value.itemIds[group.id],
    setRange: (groupId: string, range: DayRange) =>
      change({ ranges: { ...choice.value.ranges, [groupId]: range } }),
    setDrugRange: (drugRange: DayRange) => change({ drugRange }),
    setDrugs: (drugs: Choice['drugs']) => change({ drugs }),
    setAge(side: 'ageBegin' | 'ageEnd', text: string) {
      const { ageBegin, ageEnd } = choice.value
      const ages = { ageBegin, ageEnd, [side]: text }
      change(ages)
      wrongAges.value = agesFault(ages) ? ages : undefined
    },
    toggleSurvival(isDeath: boolean) {
      survival.value = toggled(survival.value, isDeath)
      filter.isDeath = survival.value.length === 1 ? survival.value[0] : undefined
    },
    toggleStatus(status: string) {
      const wanted = toggled(filter.statusList, status)
      if (wanted.length)
        filter.statusList = newOptions.map(({ value }) => value).filter((each) => wanted.includes(each))
      else msg('管理状态必选，请至少选择一个选项')
    },
    /** Empties the whole filter, groups and tags included. */
    reset() {
      forget()
      wasReset.value = true
      Object.assign(filter, noFilter(), { diseases: [] })
    },
  })
}
