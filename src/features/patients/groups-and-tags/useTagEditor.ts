import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { hasId } from '@/common/lists'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { onPageShow } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import type { PatientGroup } from './api'
import { explainEnrolment } from './tagRules'

/** A tag in the choice. A new one is only a name until it has been created. */
export type ChosenTag = PatientGroup & { isNew?: boolean }

export interface TagEditorOptions {
  /** Loads the tags on offer, their number as the server gives it, and the tags chosen at the start. */
  load(): Promise<{ tags: PatientGroup[]; total: number; chosen: PatientGroup[] } | undefined>
  create(name: string): Promise<PatientGroup | undefined>
  limit?: number
  /** Whether a research project's rules forbid choosing this tag or, if it is chosen, removing it. */
  isFixed?(tag: PatientGroup, isChosen: boolean): boolean
}

export type TagEditor = ReturnType<typeof useTagEditor>

/**
 * A choice of tags that are tapped, searched for, or typed as new. After a reload, chosen tags take their new names,
 * and deleted tags are dropped.
 */
export function useTagEditor({ load, create, limit = Infinity, isFixed }: TagEditorOptions) {
  const loader = useLoader(load, { immediate: false })
  const chosen = ref<ChosenTag[]>([])
  const text = ref('')
  const results = shallowRef<PatientGroup[]>([])
  const activeName = ref<string>()
  const tags = computed(() => (loader.data ? loader.data.tags : []))
  const screen = useScreen()

  watch(
    () => loader.data,
    (data, former) => {
      if (!data) return
      const known = [...data.tags, ...data.chosen]
      chosen.value = former
        ? chosen.value.flatMap((tag) => (tag.isNew ? tag : (known.find(({ id }) => id === tag.id) ?? [])))
        : data.chosen
    },
  )
  onPageShow(loader.reload)

  function search() {
    const wanted = text.value.toLowerCase()
    activeName.value = undefined
    results.value = tags.value.filter(
      ({ id, name }) => wanted && name.toLowerCase().includes(wanted) && !hasId(chosen.value, id),
    )
  }

  function isFull() {
    if (chosen.value.length >= limit) msg(`最多选择${limit}个标签`)
    return chosen.value.length >= limit
  }

  function toggle(tag: ChosenTag) {
    const isChosen = hasId(chosen.value, tag.id)
    activeName.value = undefined
    if (isFixed?.(tag, isChosen)) void explainEnrolment(screen)
    else if (isChosen) chosen.value = chosen.value.filter(({ id }) => id !== tag.id)
    else if (!isFull()) chosen.value = [...chosen.value, tag]
  }

  function chooseResult(tag: ChosenTag) {
    toggle(tag)
    text.value = ''
    search()
  }

  /** Takes the typed text as a tag: the one of that name, or a new one. */
  function commit() {
    const name = text.value
    if (!name) return
    search()
    if (isFull()) return
    if (chosen.value.some((tag) => tag.name === name)) {
      activeName.value = name
      msg('标签已存在')
    } else
      chooseResult(tags.value.find((tag) => tag.name === name) ?? { id: `new:${name}`, name, isNew: true })
  }

  /** Creates the new tags in the order of the choice. One that fails stays new, so a retry makes no tag twice. */
  async function createNew({ stopOnFailure = false } = {}) {
    for (const { id, name } of chosen.value.filter((tag) => tag.isNew)) {
      const created = await create(name)
      if (created) chosen.value = chosen.value.map((tag) => (tag.id === id ? created : tag))
      else if (stopOnFailure) return false
    }
    return true
  }

  async function addFirst(name: string) {
    const created = await create(name)
    if (created) void loader.reload()
    return !!created
  }

  return reactive({
    loader,
    tags,
    chosen,
    text,
    results,
    activeName,
    search,
    toggle,
    chooseResult,
    commit,
    createNew,
    addFirst,
  })
}
