import { reactive, ref, toRef } from 'vue'
import { nowText } from '@/common/dates'
import { idsOf } from '@/common/lists'
import { pendingPicturesText } from '@/common/pictures/outgoingPictures'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { recordOf, useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { addArticle } from '../addArticle'
import type { Product } from '../api'
import { isBlankBody, joinVideos, retitlePick, textOf, videosOf } from '../article'
import { loadTeamTags, ownTags, useTeachingTags, type Tagged } from '../teachingTags'
import { arrivedVideo, useVideoUploads, type Video } from './useVideoUploads'

type Stored = Partial<Omit<Product, 'categoryList'>> & Tagged

const draftOf = ({ title = '', content = '', sharePublic = false, ...article }: Stored = {}) => ({
  title,
  content,
  sharePublic,
  tags: ownTags(article),
  videos: videosOf(article).map(arrivedVideo),
})

/** The form of a team's article. With an `id`, it starts from the stored article. */
export function useArticleDraft(id: string | undefined) {
  const openedIn = useTeam().id
  const screen = useScreen()
  const form = reactive(draftOf())
  const uploads = useVideoUploads(toRef(form, 'videos'))

  const original = useLoader(
    async () => {
      const asked = id && { id, teamId: openedIn, notUpdateView: true }
      const reply = asked ? await request('/product/get', asked) : undefined
      if (!reply?.success || !reply.data) return undefined
      const stored = reply.data
      // Leaves out tags that the team does not have: an article from the public library may still have the library's.
      return { ...stored, categoryList: await loadTeamTags(stored.teamId || openedIn, stored) }
    },
    { immediate: !!id },
  )
  /** A stored article stays in its own team, whichever team is chosen in the filters. */
  const team = useTeam(id ? () => original.data && (original.data.teamId || openedIn) : undefined)

  const model = (): Omit<Product, 'id'> => ({
    title: form.title,
    content: form.content,
    sharePublic: form.sharePublic,
    productType: 'PrivyPatientEducation',
    categoryIds: idsOf(form.tags),
    teamId: team.id,
    status: 'Enable',
    videoUrl: joinVideos(form.videos.flatMap(({ url }) => url ?? [])),
    publishTime: nowText(),
    shareStatus: form.sharePublic ? 'Undone' : undefined,
  })

  const isSending = ref(false)
  function submit() {
    const stored = original.data
    const options = { showError: 'network' } as const
    return stored
      ? write('/article/update', { model: { ...model(), id: stored.id, rowId: stored.rowId } }, options)
      : addArticle(model(), options)
  }

  async function send() {
    isSending.value = true
    const { success, message } = await submit().finally(() => (isSending.value = false))
    if (success && id) retitlePick(id, form.title)
    else if (!success) await screen.ask({ content: message, showCancel: false })
    return success
  }

  const { save } = useForm(form, send, {
    done: id ? '修改成功' : '保存成功',
    delay: 800,
    faultOf({ title, content }) {
      if (!title) return { field: 'title', text: '请输入标题' }
      return isBlankBody(content) ? { field: 'content', text: '请填写正文' } : undefined
    },
    prepare: uploads.allArrived,
    record: id ? recordOf(original, draftOf) : undefined,
    names: { title: '标题', content: '正文', tags: '标签', videos: '视频', sharePublic: '分享到公共患教库' },
    mergeByEntry: ['tags'],
    texts: { content: textOf, videos: (videos: Video[]) => `${videos.length}个视频` },
    keyOf: ({ url, key }: Video) => url ?? key,
    // The draft of a new article belongs to the team whose articles were open.
    draftKey: `article-${id ?? team.id}`,
    missing() {
      const { length } = form.videos.filter(({ url }) => !url)
      return [pendingPicturesText(form), length && `${length}个视频`].filter(Boolean).join('、')
    },
    // A video counts as an edit as soon as it is added, even before it is uploaded.
    edits: ({ videos, ...rest }) => [rest, videos.map(({ key }) => key)],
  })
  // Drops videos whose upload was cut off when the app closed.
  form.videos = form.videos.filter(({ url }) => url)

  return { form, original, isSending, save, addVideo: uploads.add, ...useTeachingTags(toRef(form, 'tags')) }
}
