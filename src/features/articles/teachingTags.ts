import { computed, type Ref } from 'vue'
import { idsOf } from '@/common/lists'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { usePickerPage } from '@/composables/usePickerPage'
import type { TeachingTag } from '@/features/patients/groups-and-tags/api'
import { linkTo } from '@/urls/links'

/**
 * The tags of the article or reply template that a page edits. `chooseTags` opens the tag page with them, and takes
 * over the new choice.
 */
export function useTeachingTags(tags: Ref<TeachingTag[]>, templateType?: string) {
  const pick = usePickerPage('teachingTags', (picked) => (tags.value = picked))
  const query = { teamPatientIds: [], type: 'patient', templateType }
  return {
    tagNames: computed(() => tags.value.map(({ name }) => name).join('、')),
    chooseTags: () => pick(linkTo('pages/patient/manage/tag/updateTag', query), tags.value),
  }
}

/** The fields of an article or reply template that hold its tags. */
export interface Tagged {
  categoryIds?: string[]
  categoryList?: TeachingTag[]
}

/** The tags that are stored with an article or a template. */
export const ownTags = ({ categoryIds = [], categoryList }: Tagged): TeachingTag[] =>
  categoryList ?? categoryIds.map((id) => ({ id }))

/**
 * The tags of an article or template that the team still has. If the team's tags can't be loaded, all stored tags stay,
 * or a save would drop them.
 */
export async function loadTeamTags(teamId: string, stored: Tagged) {
  const ids = stored.categoryIds ?? idsOf(ownTags(stored))
  const query = { teamId, categoryType: 'PrivyPatientEducation', name: '' } as const
  const reply = await request('/category/list', { page: 1, size: 999, query }).catch(ignoreNetworkError)
  return reply?.success ? reply.list.filter((tag) => ids.includes(tag.id)) : ownTags(stored)
}
