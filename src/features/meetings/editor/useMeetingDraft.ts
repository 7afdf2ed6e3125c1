import { computed, reactive, watch } from 'vue'
import { areEqual } from '@/common/edits/merge'
import { unsavedFields } from '@/common/edits/versions'
import { quietly, request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import { recordOf, useForm } from '@/composables/useForm'
import { useLoader, useReply } from '@/composables/useLoader'
import { usePickerPage } from '@/composables/usePickerPage'
import { logger } from '@/platform/logger'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import type { DiscussMeetingUser } from '../api'
import { addMeeting } from './addMeeting'
import { DRAFT_NAMES, DRAFT_TEXTS, draftFault, draftOf, modelOf, newDraft, onlyAdditions } from './draft'
import { idsOf, MAX_SPONSORS, withCreator, withoutUser, type Members, type PickedRole } from './members'

const TOO_MANY_SPONSORS = '发起人最多3位，请先移除后再添加'
const HAS_BEGUN = '会议已开始，只能添加参会人，其他修改未保存'

/**
 * The meeting being created or edited. A picker gets the draft's lists through the storage, and only while it is open.
 */
export function useMeetingDraft(id?: string) {
  const ownId = getUserId() ?? ''
  const draft = reactive(newDraft())

  const meeting = useReply('/discuss-meeting/get', () => id && { id }, { immediate: !!id })
  const record = computed(() => meeting.data || undefined)

  const creator = useLoader(
    async () => {
      const query = { searchType: 'id', args: ownId } as const
      const reply = await request('/physician/getFrontPhysicianUser', { page: 1, size: 10, query })
      return reply.success ? reply.list[0] : undefined
    },
    { immediate: !id },
  )
  /** The members, with the creator as a sponsor. An existing meeting has the creator in its own lists. */
  const members = computed<Members>(() =>
    creator.data ? withCreator(draft.members, creator.data) : draft.members,
  )

  function take(role: PickedRole, users: DiscussMeetingUser[]) {
    storage.remove('sponsorList', 'attendeeList')
    draft.members[role] = id ? users : withoutUser(users, ownId)
  }
  const pickers = {
    sponsor: usePickerPage('sponsorList', (users) => take('sponsor', users)),
    attendee: usePickerPage('attendeeList', (users) => take('attendee', users)),
  }
  const pickReminders = usePickerPage('meetingNoticeList', (reminders) => (draft.reminders = reminders))

  function addMembers(source: PickedRole) {
    const { sponsor, attendee } = members.value
    if (source === 'sponsor' && sponsor.length >= MAX_SPONSORS) return msg(TOO_MANY_SPONSORS)
    // The picker needs both lists: nobody may be in both.
    storage.set('sponsorList', sponsor)
    storage.set('attendeeList', attendee)
    const meetingState = record.value?.meetingState ?? ''
    const address = linkTo('pages/medical/medical-initiate-add-user', { source, meetingState })
    return pickers[source](address, members.value[source])
  }

  function removeMember(role: PickedRole, userId: string) {
    draft.members[role] = withoutUser(draft.members[role], userId)
  }

  const setReminders = () => pickReminders(linkTo('pages/medical/medical-initiate-remind'), draft.reminders)

  async function send() {
    if (!id && !creator.data && !(await creator.reload())) return false
    if (members.value.sponsor.length > MAX_SPONSORS) return msg(TOO_MANY_SPONSORS)

    const model = modelOf({ ...draft, members: members.value }, record.value)
    const reply = await (id ? write('/discuss-meeting/update', { model }) : addMeeting(model))
    if (reply.success) logger.track('doc_Initiate_meeting_submit')
    return reply.success
  }
  /** Whether the meeting has begun during the edit, and some of the doctor's changes were lost. */
  let isOvertaken = false
  const { save, load } = useForm(draft, send, {
    async done(sent) {
      // The server also reports success if the meeting has begun during the save.
      const now = id && (await quietly(meeting.reload))
      if (now && now.meetingState === 'InProgress')
        isOvertaken ||= unsavedFields(sent, draftOf(now)).some(({ path }) => path !== 'members')
      return isOvertaken ? HAS_BEGUN : '操作成功'
    },
    record: id ? recordOf(meeting, draftOf) : undefined,
    names: DRAFT_NAMES,
    texts: DRAFT_TEXTS,
    mergeByPart: ['members'],
    mergeTogether: [['passwordEnable', 'meetingPassword']],
    faultOf: (edited) => draftFault(edited, record.value?.meetingState),
  })
  // Runs after the form has merged the record into the draft.
  watch(record, (loaded) => {
    if (loaded?.meetingState !== 'InProgress') return
    const left = onlyAdditions(draftOf(loaded), draft)
    const [kept, edited] = [left, draft].map((version) => ({ ...version, members: idsOf(version.members) }))
    Object.assign(draft, left)
    load(draftOf(loaded))
    if (areEqual(kept, edited)) return
    isOvertaken = true
    msg(HAS_BEGUN)
  })

  return { draft, members, meeting, addMembers, removeMember, setReminders, save }
}
