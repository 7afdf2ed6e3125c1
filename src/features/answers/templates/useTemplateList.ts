import { computed, reactive, ref, watch } from 'vue'
import { idsOf, toggled } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { usePaging } from '@/composables/usePagedList'
import type { PageTeam } from '@/composables/useTeam'
import type { ArticleCategory } from '@/features/articles/api'
import { categoryFilter } from '@/features/articles/article'
import { onBack } from '@/runtime/page'
import type { Query } from '@/urls/useQuery'
import type { ReplyTemplate, TemplateType } from '../api'

export type TemplateList = ReturnType<typeof useTemplateList>

/** The templates on screen: tab, filters, rows, and which rows are ticked. */
export function useTemplateList(query: Query<'pages/reply-template/list'>, team: PageTeam) {
  const { type = '', templateFromType = 'Normal', scaleId = '' } = query
  const isOrvena = type === 'orvena'
  const templateType = ref<TemplateType>('Team')
  const keyword = ref('')
  const screenList = ref<ArticleCategory[]>([])

  const filter = computed(() => ({
    templateType: templateType.value,
    contentType: isOrvena ? '' : type,
    title: keyword.value,
    templateFromType,
    scaleId,
    createBy: templateType.value === 'Personal' ? (getUserId() ?? '') : '',
    ...categoryFilter(idsOf(screenList.value)),
  }))

  const list = usePaging(
    () => filter.value,
    async (asked, page, size) => {
      const teamId = templateType.value === 'Team' && !isOrvena ? await team.one() : ''
      if (teamId === undefined) return undefined
      const sort = { useCount: 'DESC', isSticky: 'DESC', createTime: 'DESC' } as const
      return request('/reply-template/list', { page, size, query: { ...asked, teamId }, sort })
    },
  )
  useAutoRefresh(list.refresh)

  const listCheckVisible = ref(false)
  /** Whether every template is ticked, also those that are not loaded yet. `tapped` then holds the exceptions. */
  const isClickAllSelect = ref(false)
  const tapped = ref<string[]>([])
  const isChecked = ({ id }: ReplyTemplate) => isClickAllSelect.value !== tapped.value.includes(id)
  const checked = computed(() => list.rows.filter(isChecked))

  function selectAll(all: boolean) {
    isClickAllSelect.value = all
    tapped.value = []
  }

  watch(listCheckVisible, () => selectAll(false))
  onBack(() => {
    const wasTicking = listCheckVisible.value
    listCheckVisible.value = false
    return wasTicking
  })
  watch([keyword, screenList], () => isOrvena && !isClickAllSelect.value && selectAll(false))
  watch(templateType, () => {
    keyword.value = ''
    listCheckVisible.value = false
    selectAll(false)
  })

  return reactive({
    /** Whether the list is open to import templates as Orvena's answers. */
    isOrvena,
    templateType,
    keyword,
    screenList,
    list,
    listCheckVisible,
    isClickAllSelect,
    tapped,
    checked,
    count: computed(
      () => checked.value.length + (isClickAllSelect.value ? (list.total ?? 0) - list.rows.length : 0),
    ),
    isChecked,
    toggle: ({ id }: ReplyTemplate) => (tapped.value = toggled(tapped.value, id)),
    selectAll,
  })
}
