import { computed, reactive, ref, watch } from 'vue'
import { toggled } from '@/common/lists'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { noFilter, usePatientListStore, type PatientFilter, type TagGroupFilter } from '@/store/patientList'
import { loadIllnesses } from '../illnesses'
import {
  agesFault,
  fromTagGroups,
  noChoice,
  summaryPart,
  toTagGroups,
  type ScreeningChoice,
  type DayRange,
} from './criteria'
import { sectionsOf, WITHOUT_GROUPS, type Section, type ServedTitle } from './sections'
import { useStatuses, type StatusOption } from './useStatuses'

interface Options {
  /** The drawer works on the filter of the patients tab, and not on one of its own. */
  shared?: boolean
  /** The sections that this list cannot be narrowed by. */
  without?: ('survival' | 'status')[]
  newOptions?: StatusOption[]
  /** Items that are chosen as soon as the sections have come. */
  initActive?: { parentName: ServedTitle; name: string }[]
}

export type Screening = ReturnType<typeof useScreening>

/** The state behind `SelectScreening`. What the drawer shows is read from `filter`, which a list asks for. */
export function useScreening({ shared, without = [], newOptions, initActive = [] }: Options = {}) {
  const store = shared ? usePatientListStore() : undefined
  const filter: PatientFilter = store ?? reactive(noFilter())
  const offersStatus = !without.includes('status')

  /** The chosen values of `isDeath`; both are as good as none. */
  const survival = ref<boolean[]>([])
  /** Ages that make no range stay in their fields, and do not apply. */
  const wrongAges = ref<Pick<ScreeningChoice, 'ageBegin' | 'ageEnd'>>()
  const wasReset = ref(false)
  const choice = computed<ScreeningChoice>(() => ({ ...fromTagGroups(filter.filters), ...wrongAges.value }))

  const checkboxNum = computed(
    () =>
      filter.filters.length +
      [filter.diseases?.length, offersStatus, survival.value.length].filter(Boolean).length,
  )
  /** Something but a disease narrows or widens the list. */
  const isNarrowed = computed(
    () =>
      !!filter.filters.length ||
      filter.isDeath !== undefined ||
      filter.statusList.some((status) => status !== 'Bind'),
  )

  /** Only the criteria of the disease that is filtered by, if it is one. */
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
      return reply?.success ? sectionsOf(reply.list ?? [], illnesses) : undefined
    },
    { immediate: false },
  )
  const sections = computed(() =>
    (loader.data || WITHOUT_GROUPS).filter(({ kind }) => !without.some((left) => left === kind)),
  )

  function change(wanted: Partial<ScreeningChoice> = {}) {
    const next = { ...choice.value, ...wanted }
    if (summaryPart(next) !== summaryPart(choice.value)) filter.skipSource = ''
    filter.filters = toTagGroups(sections.value, next)
    wasReset.value = false
  }

  function toggleItem({ id, kind }: Section, itemId: string) {
    if (kind === 'disease') filter.diseases = toggled(filter.diseases ?? [], itemId)
    else {
      const { itemIds } = choice.value
      change({ itemIds: { ...itemIds, [id]: toggled(itemIds[id] ?? [], itemId) } })
    }
  }

  function chooseInitial() {
    for (const { parentName, name } of initActive) {
      const section = sections.value.find(({ title }) => title === parentName)
      const item = section?.items?.find((each) => each.name === name)
      if (section && item) toggleItem(section, item.id)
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
    { flush: 'sync' },
  )
  const statuses = useStatuses(filter, newOptions)
  // Another screen may empty the shared filter.
  store?.$onAction(({ name }) => name === 'setCleanAll' && forget())

  return reactive({
    ...statuses,
    offersStatus,
    filter,
    loader,
    sections,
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
    chosenIn: ({ id, kind }: Section) => (kind === 'disease' ? filter.diseases : choice.value.itemIds[id]),
    setRange: (id: string, range: DayRange) => change({ ranges: { ...choice.value.ranges, [id]: range } }),
    setDrugRange: (drugRange: DayRange) => change({ drugRange }),
    setDrugs: (drugs: ScreeningChoice['drugs']) => change({ drugs }),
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
    /** Takes out one criterion, whether the drawer offers it or not. */
    lift(criterion: TagGroupFilter) {
      if (summaryPart(fromTagGroups([criterion])) !== summaryPart(noChoice())) filter.skipSource = ''
      filter.filters = filter.filters.filter(({ tagGroupId }) => tagGroupId !== criterion.tagGroupId)
    },
    /** Empties the whole filter, groups and tags included. */
    reset() {
      forget()
      wasReset.value = true
      Object.assign(filter, noFilter(), { diseases: [] })
    },
  })
}
