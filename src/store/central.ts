import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { parseJson } from '@/common/json'
import { forgetRoles } from '@/common/permissions'
import type { GlobalControlConfig, ImListRangeConfig } from '@/common/server/metaData'
import { abortUserWork, keepUserId } from '@/common/server/session'
import { storage, type StorageKeys } from '@/common/storage'
import { isNurse, type UserInfo, type UserPlatform } from '@/common/user'
import { logger } from '@/platform/logger'

declare module '@/common/storage' {
  interface StorageKeys {
    token: string
    user: UserInfo
    userId: string
    userInfo: Partial<UserInfo>
    /**
     * The id of the team that the filters chose: empty for "all teams", absent until the doctor has chosen. A reload
     * keeps it, a start does not.
     */
    teamId: string
    globalControlConfig: GlobalControlConfig
    /** Which chats the tab 消息 lists, as JSON text. */
    imListRangeConfig: string
    userPlatform: UserPlatform
  }
}

/** A document that was fetched for the PDF page. */
export interface PdfViewData {
  filePath: string
  url: string
  title?: string
}

/** Which chats the tab 消息 lists unless the doctor has chosen: those of the patients whom this doctor supervises. */
export const DEFAULT_RANGES: ImListRangeConfig = { imRange: 0, patientRange: 1, version: 0 }

/**
 * The platform's choice of chats, for this user. A nurse supervises nobody: the choice for doctors would hide the chats
 * of all patients.
 */
export const rangesFor = (user: Partial<UserInfo> | undefined, ranges = DEFAULT_RANGES) =>
  isNurse(user) ? { ...ranges, patientRange: 0 } : ranges

/** A field of the store that is also kept in storage. Screens read its `value`, and change it only by the mutation. */
function storedField<Key extends keyof StorageKeys>(key: Key) {
  const field = shallowRef<StorageKeys[Key] | undefined>(storage.get(key))
  const set = (value?: StorageKeys[Key]) => storage.set(key, (field.value = value))
  return [computed(() => field.value), set] as const
}

/**
 * The state that the whole app shares: who is signed in, the team that the filters chose, and the platform's settings.
 */
export const useStore = defineStore('central', () => {
  const [token, setToken] = storedField('token')
  /**
   * The user whose pages are open, also while the sign-in screen covers them. The role and certification are in
   * `userInfo`.
   */
  const [user, keepUser] = storedField('user')
  /** The id of the user who signed in last. */
  const userId = shallowRef(storage.get('userId') ?? '')
  /** The user's profile, with role and certification; an empty record after sign-out. */
  const [userInfo, SET_USERINFO] = storedField('userInfo')
  /** The part of the app that the user works in, and those that may be chosen (`PlatformRole`). */
  const [userPlatform, SET_USER_PLATFORM] = storedField('userPlatform')

  /** The id of the team that the filters chose. Screens reach it through `chosenTeam.ts`. */
  const [teamId, SETTEAMID] = storedField('teamId')

  const [globalControlConfig, SETGLOBALCONTROLCONFIG] = storedField('globalControlConfig')
  const [rangeText, keepRanges] = storedField('imListRangeConfig')
  const imListRangeConfig = computed(
    () => parseJson<ImListRangeConfig>(rangeText.value) ?? rangesFor(userInfo.value),
  )

  /** Whether the campaign for inviting colleagues is on. */
  const inviteActive = shallowRef(false)
  /** The document that a chat has fetched last. */
  const pdfViewData = shallowRef<PdfViewData>({ filePath: '', url: '' })

  function setUser(value?: UserInfo) {
    keepUser(value)
    keepUserId(value?.id)
    userId.value = value?.id ?? ''
  }

  return {
    token: computed(() => token.value ?? ''),
    user,
    userId: computed(() => userId.value),
    userInfo,
    userPlatform,
    setToken,
    setUser,
    SET_USERINFO,
    SET_USER_PLATFORM,

    teamId,
    SETTEAMID,
    CLEARTEAMID: () => SETTEAMID(),

    globalControlConfig: computed(() => globalControlConfig.value ?? {}),
    SETGLOBALCONTROLCONFIG,
    imListRangeConfig,
    /** Whether the tab 消息 shows the chats of all patients, and not only of those whom the user supervises. */
    allTeam: computed(() => imListRangeConfig.value.patientRange === 0),
    SET_IM_LIST_RANGE_CONFIG: (value: ImListRangeConfig) => keepRanges(JSON.stringify(value)),

    inviteActive: computed(() => inviteActive.value),
    SETINVITEACTIVE: (isOn: boolean) => void (inviteActive.value = isOn),
    pdfViewData: computed(() => pdfViewData.value),
    SET_PDF_VIEW_DATA: (value: PdfViewData) => void (pdfViewData.value = value),

    login(signedIn: { data: UserInfo; token: string; isBack?: boolean }) {
      // The part of the app and the choice of chats stay after a sign-out, but only for the same user.
      if (signedIn.data.id !== storage.get('userId')) {
        SET_USER_PLATFORM()
        keepRanges()
      }
      if (!signedIn.isBack) SETTEAMID()
      setUser(signedIn.data)
      setToken(signedIn.token)
      logger.login(signedIn.data.id)
    },

    /** Ends the session, but keeps the open pages for the same user. */
    dropToken() {
      setToken()
      storage.remove('trackingId')
      abortUserWork()
      logger.logout()
    },

    logout() {
      forgetRoles()
      SET_USERINFO({})
      keepUser()
      pdfViewData.value = { filePath: '', url: '' }
      storage.remove('token', 'userInfo', 'trackingId')
      abortUserWork()
      logger.logout()
    },
  }
})
