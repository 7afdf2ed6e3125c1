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
import { sectionsOf, FALLBACK_SECTIONS, type Section, type ServerSectionTitle } from './sections'
import { useStatuses, type StatusOption } from './useStatuses'

interface Options {
  /** Whether the drawer changes the filter of the patients tab, instead of a filter of its own. */
  shared?: boolean
  /** The sections that are not offered for this list. */
  without?: ('survival' | 'status')[]
  newOptions?: StatusOption[]
  /** Items that are chosen as soon as the sections have loaded. */
  initActive?: { parentName: ServerSectionTitle; name: string }[]
}

export type Screening = ReturnType<typeof useScreening>

/**
 * The state of `SelectScreening`. The drawer shows what `filter` holds, and the list uses the same `filter` for its
 * query.
 */
export function useScreening({ shared, without = [], newOptions, initActive = [] }: Options = {}) {
  const store = shared ? usePatientListStore() : undefined
  const filter: PatientFilter = store ?? reactive(noFilter())
  const offersStatus = !without.includes('status')

  /** The survival states ticked in the drawer, as values of `isDeath`. Choosing both is the same as choosing none. */
  const survival = ref<boolean[]>([])
  /** The typed ages, if they are no valid range. They stay in the fields, but do not filter. */
  const wrongAges = ref<Pick<ScreeningChoice, 'ageBegin' | 'ageEnd'>>()
  const wasReset = ref(false)
  const choice = computed<ScreeningChoice>(() => ({ ...fromTagGroups(filter.filters), ...wrongAges.value }))

  const checkboxNum = computed(
    () =>
      filter.filters.length +
      [filter.diseases?.length, offersStatus, survival.value.length].filter(Boolean).length,
  )
  /** Whether any filter but the disease is on. */
  const isNarrowed = computed(
    () =>
      !!filter.filters.length ||
      filter.isDeath !== undefined ||
      filter.statusList.some((status) => status !== 'Bind'),
  )

  /** The disease whose criteria are loaded. Empty, for all criteria, unless the filter has exactly one disease. */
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
    (loader.data || FALLBACK_SECTIONS).filter(({ kind }) => !without.some((left) => left === kind)),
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
  // Another disease offers other criteria. Chosen ones that are no longer offered are removed, since the drawer would
  // not show them.
  watch(
    cancerType,
    () => (loading = loader.reload().then((came) => came && filter.filters.length && change())),
    { flush: 'sync' },
  )
  const statuses = useStatuses(filter, newOptions)
  // Clears the local state when another screen resets the shared filter.
  store?.$onAction(({ name }) => name === 'setCleanAll' && forget())

  return reactive({
    ...statuses,
    offersStatus,
    filter,
    loader,
    sections,
    choice,
    survival,
    /** The chosen criteria as a picker sends them to the server; null after a reset. */
    tagGroups: computed(() => (wasReset.value ? null : filter.filters)),
    checkboxNum,
    isNarrowed,
    isActive: computed(() => isNarrowed.value || !!filter.diseases?.length),

    /**
     * Resolves once the criteria of another disease have loaded, and chosen ones that are not offered any more are
     * removed.
     */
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
    /** Removes one criterion, also one that the drawer does not offer. */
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
