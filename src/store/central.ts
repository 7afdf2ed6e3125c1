import dayjs from 'dayjs'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef, type Ref } from 'vue'
import { parseJson } from '@/common/json'
import type { GlobalControlConfig, ImListRangeConfig } from '@/common/metaData'
import { forgetRoles } from '@/common/permissions'
import { breakOff, keepUserId } from '@/common/signIn'
import { storage } from '@/common/storage'
import type { UserInfo, UserPlatform } from '@/common/user'
import { logger } from '@/platform/logger'

declare module '@/common/storage' {
  interface StorageKeys {
    token: string
    user: UserInfo
    userId: string
    userInfo: Partial<UserInfo>
    /** Empty for "all teams", absent until one is chosen. A reload keeps it, a start does not. */
    teamId: string
    /** JSON text. */
    teamInfo: string
    globalControlConfig: GlobalControlConfig
    /** JSON text. */
    imListRangeConfig: string
    userPlatform: UserPlatform
  }
}

/** The last query that a patient list sent. */
export interface PatientListRequest {
  page?: number
  size?: number
  query?: object
  sort?: object
}

/** A row of the message centre, which adds the fields it needs to this interface. */
export interface MessageListRow {
  id?: string
}

export interface PdfViewData {
  filePath: string
  url: string
  title?: string
}

export const DEFAULT_RANGES: ImListRangeConfig = { imRange: 0, patientRange: 1, version: 0 }

const setter =
  <Value>(field: Ref<Value>) =>
  (value: Value) => {
    field.value = value
  }

/** What outlives a screen. Read the fields; change them only through the mutations, which mirror to storage. */
export const useStore = defineStore('central', () => {
  const token = ref(storage.get('token') ?? '')
  /** To whom the open pages belong, also while an ended sign-in waits for them. For role and certification see `userInfo`. */
  const user = shallowRef(storage.get('user'))
  const userId = ref(storage.get('userId') ?? '')
  /** An empty record after sign-out. */
  const userInfo = shallowRef(storage.get('userInfo'))
  const userPlatform = shallowRef(storage.get('userPlatform'))
  const teamId = ref(storage.get('teamId'))
  const teamInfo = shallowRef(parseJson<PatientListRequest>(storage.get('teamInfo')))
  const globalControlConfig = shallowRef(storage.get('globalControlConfig') ?? {})
  const imListRangeConfig = shallowRef(
    parseJson<ImListRangeConfig>(storage.get('imListRangeConfig')) ?? DEFAULT_RANGES,
  )
  /** The message centre shows all patients, not only those whom the user supervises. */
  const allTeam = computed(() => imListRangeConfig.value.patientRange === 0)
  const messageList = shallowRef<MessageListRow[]>([])
  const unRead = ref(true)
  /** The day selected in the schedule calendar. */
  const activedate = ref(dayjs().format('YYYY-MM-DD'))
  const bannerTitle = ref('')
  /** Start of the current video meeting, in seconds since 1970. */
  const meetingTime = ref<number>()
  const inviteActive = ref(false)
  const pdfViewData = shallowRef<PdfViewData>({ filePath: '', url: '' })

  function setToken(value: string) {
    storage.set('token', (token.value = value))
  }

  function setUser(value?: UserInfo) {
    storage.set('user', (user.value = value))
    keepUserId(value?.id)
    userId.value = value?.id ?? ''
  }

  function SET_USERINFO(value: Partial<UserInfo>) {
    storage.set('userInfo', (userInfo.value = value))
  }

  function SET_USER_PLATFORM(value?: UserPlatform) {
    storage.set('userPlatform', (userPlatform.value = value))
  }

  /** Screens use `chosenTeam.ts`. */
  function SETTEAMID(value?: string) {
    storage.set('teamId', (teamId.value = value))
  }

  function SET_TEAMINFO(value: PatientListRequest) {
    storage.set('teamInfo', JSON.stringify((teamInfo.value = value)))
  }

  function login(signedIn: { data: UserInfo; token: string; isBack?: boolean }) {
    // The workspace outlives a sign-out, but only for the person who chose it.
    if (signedIn.data.id !== storage.get('userId')) SET_USER_PLATFORM(undefined)
    if (!signedIn.isBack) SETTEAMID()
    setUser(signedIn.data)
    setToken(signedIn.token)
    logger.login(signedIn.data.id)
  }

  /** The sign-in is over, but its user may come back to what is open. */
  function dropToken() {
    token.value = ''
    storage.remove('token', 'trackingId')
    breakOff()
    logger.logout()
  }

  function logout() {
    forgetRoles()
    SET_USERINFO({})
    messageList.value = []
    pdfViewData.value = { filePath: '', url: '' }
    // The list's query outlives a sign-out, but not its search text: a patient's name or number.
    if (teamInfo.value) SET_TEAMINFO({ ...teamInfo.value, query: { ...teamInfo.value.query, keyWords: '' } })
    user.value = undefined
    storage.remove('token', 'user', 'userInfo', 'trackingId')
    breakOff()
    logger.logout()
  }

  return {
    token,
    user,
    userId,
    userInfo,
    userPlatform,
    teamId,
    teamInfo,
    globalControlConfig,
    imListRangeConfig,
    allTeam,
    messageList,
    unRead,
    activedate,
    bannerTitle,
    meetingTime,
    inviteActive,
    pdfViewData,

    login,
    dropToken,
    logout,
    setToken,
    setUser,
    SET_USERINFO,
    SET_USER_PLATFORM,
    SETTEAMID,
    CLEARTEAMID: () => SETTEAMID(),
    SET_MESSAGE_LIST: setter(messageList),
    setUnRead: setter(unRead),
    setBannerTitle: setter(bannerTitle),
    SETINVITEACTIVE: setter(inviteActive),
    SET_PDF_VIEW_DATA: setter(pdfViewData),
    setActivedate(day: string) {
      activedate.value = dayjs(day).format('YYYY-MM-DD')
    },
    SET_TEAMINFO,
    SET_IM_LIST_RANGE_CONFIG(value: ImListRangeConfig) {
      storage.set('imListRangeConfig', JSON.stringify((imListRangeConfig.value = value)))
    },
    SETGLOBALCONTROLCONFIG(value: GlobalControlConfig) {
      storage.set('globalControlConfig', (globalControlConfig.value = value))
    },
    SET_MEETING_TIME(seconds: number) {
      meetingTime.value = seconds
    },
  }
})
