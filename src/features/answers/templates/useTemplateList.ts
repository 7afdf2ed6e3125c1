import { computed, reactive, ref, watch } from 'vue'
import { idsOf, toggled } from '@/common/lists'
import { getTeamId, getUserId } from '@/common/signIn'
import { usePagedList } from '@/composables/usePagedList'
import type { ArticleCategory } from '@/features/articles/api'
import { categoryFilter } from '@/features/articles/article'
import { onPageReturn } from '@/runtime/page'
import type { Query } from '@/urls/useQuery'
import type { ReplyTemplate, TemplateType } from '../api'

export type TemplateList = ReturnType<typeof useTemplateList>

/** The templates on screen: tab, filters, rows, and which rows are ticked. */
export function useTemplateList(query: Query<'pages/reply-template/list'>) {
  const { type = '', templateFromType = 'Normal', scaleId = '' } = query
  const isOrvena = type === 'orvena'
  const templateType = ref<TemplateType>('Team')
  const keyword = ref('')
  const screenList = ref<ArticleCategory[]>([])

  const list = usePagedList(
    '/reply-template/list',
    () => ({
      templateType: templateType.value,
      teamId: templateType.value === 'Team' && !isOrvena ? getTeamId() : '',
      contentType: isOrvena ? '' : type,
      title: keyword.value,
      templateFromType,
      scaleId,
      createBy: templateType.value === 'Personal' ? (getUserId() ?? '') : '',
      ...categoryFilter(idsOf(screenList.value)),
    }),
    { sort: { useCount: 'DESC', isSticky: 'DESC', createTime: 'DESC' } },
  )
  onPageReturn(list.reload)

  const listCheckVisible = ref(false)
  /** Every template counts as ticked, also those not loaded yet; `tapped` are then the exceptions. */
  const isClickAllSelect = ref(false)
  const tapped = ref<string[]>([])
  const isChecked = ({ id }: ReplyTemplate) => isClickAllSelect.value !== tapped.value.includes(id)
  const checked = computed(() => list.rows.filter(isChecked))

  function selectAll(all: boolean) {
    isClickAllSelect.value = all
    tapped.value = []
  }

  watch(listCheckVisible, () => selectAll(false))
  watch([keyword, screenList], () => isOrvena && !isClickAllSelect.value && selectAll(false))
  watch(templateType, () => {
    keyword.value = ''
    listCheckVisible.value = false
    selectAll(false)
  })

  return reactive({
    /** The templates are chosen to be imported as Orvena's answers. */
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
