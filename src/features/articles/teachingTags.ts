import { computed } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { getTeamId } from '@/common/signIn'
import { useScreen } from '@/composables/useScreen'
import { usePatientsStore } from '@/store/patients'
import { linkTo } from '@/urls/links'

/** The tags of the article or reply template being edited, none at first. The tag page changes them in the store. */
export function useTeachingTags(templateType?: string) {
  const screen = useScreen()
  const store = usePatientsStore()
  store.setTeachingTags()

  const query = { teamPatientIds: [], title: '添加标签', type: 'patient', templateType }
  return {
    tagNames: computed(() => store.teachingTags.map(({ name }) => name).join('、')),
    chooseTags: () => screen.open(linkTo('pages/patient/manage/tag/updateTag', query)),
  }
}

/** The current team's tags with these ids; undefined when its list cannot be had. */
export async function loadTeamTags(ids: string[]) {
  const query = { teamId: getTeamId(), categoryType: 'PrivyPatientEducation', name: '' } as const
  const reply = await request('/category/list', { page: 1, size: 999, query }).catch(ignoreNetworkError)
  return reply?.success ? reply.list.filter((tag) => ids.includes(tag.id)) : undefined
}
