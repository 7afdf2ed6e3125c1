import { onScopeDispose, reactive } from 'vue'
import { nowText } from '@/common/dates'
import { request } from '@/common/httpClient'
import { idsOf } from '@/common/lists'
import { getTeamId } from '@/common/signIn'
import { useLoader } from '@/composables/useLoader'
import { usePatientsStore } from '@/store/patients'
import type { Product } from '../api'
import { joinVideos, videosOf } from '../article'
import { loadTeamTags, useTeachingTags } from '../teachingTags'
import { useVideoUploads } from './useVideoUploads'

/** A team article being written. With an `id` it starts from the stored one. */
export function useArticleDraft(id: string | undefined) {
  const teamId = getTeamId()
  const form = reactive({ title: '', content: '', sharePublic: false })
  const videos = useVideoUploads()

  const { tagNames, chooseTags } = useTeachingTags()
  const store = usePatientsStore()
  const untouchedTags = store.teachingTags
  const areTagsUntouched = () => store.teachingTags === untouchedTags
  let isOpen = true
  onScopeDispose(() => (isOpen = false))

  async function loadTags(ids: string[]) {
    const tags = await loadTeamTags(ids)
    if (tags && isOpen && areTagsUntouched()) store.setTeachingTags(tags)
  }

  const original = useLoader(
    async () => {
      const reply = id ? await request('/product/get', { id, teamId }) : undefined
      if (!reply?.success || !reply.data) return undefined
      const article = reply.data
      const { title = '', content = '', sharePublic = false, categoryIds = [] } = article
      Object.assign(form, { title, content, sharePublic })
      videos.addresses = videosOf(article)
      void loadTags(categoryIds)
      return article
    },
    { immediate: !!id },
  )

  const model = (): Omit<Product, 'id'> => ({
    ...form,
    productType: 'PrivyPatientEducation',
    // Until the tags have loaded or been chosen, an empty list would wipe the article's own.
    categoryIds: areTagsUntouched() ? (original.data?.categoryIds ?? []) : idsOf(store.teachingTags),
    teamId,
    status: 'Enable',
    videoUrl: joinVideos(videos.addresses),
    publishTime: nowText(),
    shareStatus: form.sharePublic ? 'Undone' : undefined,
  })

  function send() {
    const stored = original.data
    const options = { showError: false }
    return stored
      ? request('/article/update', { model: { ...model(), id: stored.id, rowId: stored.rowId } }, options)
      : request('/article/add', { model: model() }, options)
  }

  return { form, videos, original, tagNames, chooseTags, send }
}
