import { reactive } from 'vue'
import { request } from '@/common/httpClient'
import { getUserId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { useFinish } from '@/composables/useFinish'
import { useLooseLoader } from '@/composables/useLooseLoader'
import { useSubmit } from '@/composables/useSubmit'
import { logger } from '@/platform/logger'
import { openPicker } from '@/runtime/navigation'
import { onPageReturn } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { draftFault, draftOf, modelOf, newDraft } from './draft'
import { hasUser, MAX_SPONSORS, MEMBER_ROLES, withoutUser, type PickedRole } from './members'

const TOO_MANY_SPONSORS = '发起人最多3位，请先移除后再添加'

/** The meeting being created or edited. Its pickers read and write its three lists in storage. */
export function useMeetingDraft(id?: string) {
  const ownId = getUserId() ?? ''
  const draft = reactive(newDraft())
  const finish = useFinish()

  function storeLists() {
    storage.set('sponsorList', draft.members.sponsor)
    storage.set('attendeeList', draft.members.attendee)
    storage.set('meetingNoticeList', draft.reminders)
    storage.set('proTemMeetingNoticeList', draft.reminders)
  }

  function readLists() {
    draft.members = { sponsor: storage.get('sponsorList') ?? [], attendee: storage.get('attendeeList') ?? [] }
    draft.reminders = storage.get('meetingNoticeList') ?? []
  }

  async function loadCreator() {
    const query = { searchType: 'id', args: ownId } as const
    const reply = await request('/physician/getFrontPhysicianUser', { page: 1, size: 10, query })
    const creator = reply.success ? reply.list[0] : undefined
    if (!creator) return undefined
    // A picker may have been used while the reply was on its way.
    readLists()
    draft.members = {
      sponsor: [creator, ...withoutUser(draft.members.sponsor, ownId)],
      attendee: withoutUser(draft.members.attendee, ownId),
    }
    storeLists()
    return creator
  }

  async function loadMeeting(id: string) {
    const reply = await request('/discuss-meeting/get', { id })
    if (!reply.success || !reply.data) return undefined
    Object.assign(draft, draftOf(reply.data))
    storeLists()
    return reply.data
  }

  // A link opens the editor without clearing another meeting's lists.
  storeLists()
  const loader = useLooseLoader<object>(() => (id ? loadMeeting(id) : loadCreator()))
  onPageReturn(readLists)

  function addMembers(source: PickedRole) {
    if (source === 'sponsor' && draft.members.sponsor.length >= MAX_SPONSORS) return msg(TOO_MANY_SPONSORS)
    const meetingState = draft.record.meetingState ?? ''
    return openPicker(linkTo('pages/medical/medical-initiate-add-user', { source, meetingState }))
  }

  function removeMember(role: PickedRole, userId: string) {
    draft.members[role] = withoutUser(draft.members[role], userId)
    storage.set(MEMBER_ROLES[role].key, draft.members[role])
  }

  const submit = useSubmit(async () => {
    const fault = draftFault(draft)
    if (fault) return msg(fault)
    if (!id && !hasUser(draft.members.sponsor, ownId) && !(await loadCreator())) return
    if (draft.members.sponsor.length > MAX_SPONSORS) return msg(TOO_MANY_SPONSORS)

    const model = modelOf(draft)
    const reply = await request(id ? '/discuss-meeting/update' : '/discuss-meeting/add', { model })
    if (!reply.success) return
    logger.track('doc_Initiate_meeting_submit')
    await finish('操作成功')
  })

  return { draft, loader, addMembers, removeMember, submit }
}
