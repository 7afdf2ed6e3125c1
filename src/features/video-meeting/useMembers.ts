import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import type { MeetingToken, MemberRow } from './api'
import { listMembers, memberOf, type Presence } from './members'
import type { Engine } from './useEngine'

/** The members of a video meeting: who was invited, who is present, and whose video fills the screen. */
export function useMembers(id: string, ticket: Ref<MeetingToken | undefined>, engine: Engine) {
  const rows = shallowRef<MemberRow[]>([])
  const chosenUid = ref<number>()
  let asked = 0
  let shown = 0

  /** Loads the invited members. False after a failure. */
  async function getMeetingUser() {
    const turn = ++asked
    const reply = await request('/discuss-meeting/member', { id }, { showError: false }).catch(
      ignoreNetworkError,
    )
    if (!reply?.success || !reply.list) return false
    if (turn > shown) [rows.value, shown] = [reply.list, turn]
    return true
  }

  const own = computed((): Presence => {
    const { microphone, camera, stream } = engine.media
    return { audio: microphone.on, video: camera.on, volume: engine.volumeOf(), stream }
  })

  const list = computed(() => {
    const present = new Map<number, Presence>()
    for (const [uid, presence] of engine.present)
      present.set(uid, { ...presence, volume: engine.volumeOf(uid) })
    if (ticket.value) present.set(ticket.value.uid, own.value)
    return listMembers(rows.value, present, ticket.value?.uid)
  })
  const tiles = computed(() => list.value.filter((member) => member.showM))

  const main = computed(() => {
    const chosen = tiles.value.find(({ uid }) => uid === chosenUid.value)
    return chosen ?? (ticket.value && memberOf(ticket.value, own.value, true))
  })

  watch(
    () => tiles.value.filter((tile) => tile.showUser).map(({ uid }) => uid),
    (shares, before) => {
      const started = shares.find((uid) => !before.includes(uid))
      if (started || shares.length < before.length) chosenUid.value = started
    },
  )

  watch(
    () => (main.value?.isSelf ? undefined : main.value?.uid),
    (uid, before) => {
      if (before) engine.setQuality(before, 'low')
      if (uid) engine.setQuality(uid, 'high')
      // If the member whose video fills the screen leaves, the doctor's choice of that member ends. It stays if this
      // device itself is out of the channel for a while.
      else if (engine.state.running) chosenUid.value = undefined
    },
  )

  return reactive({
    list,
    tiles,
    main,
    inMeeting: computed(() => tiles.value.filter((tile) => !tile.showUser)),
    absent: computed(() => list.value.filter((member) => !member.showM)),
    /** The user's own answer to the invitation. */
    answer: computed(() => rows.value.find(({ uid }) => uid === ticket.value?.uid)?.status),
    sponsors: computed(() => rows.value.filter((row) => row.userType === 'Initiator')),
    changeMainUid: (uid: number) => (chosenUid.value = uid),
    getMeetingUser,
  })
}
