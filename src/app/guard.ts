import { certificationStateOf, worksInPharmacy, type UserInfo, type UserPlatform } from '@/common/user'
import { withQuery } from '@/runtime/address'
import { isTabPath } from '@/urls/tabs'

/** What the guard must know of the user who opens a page. */
export interface Visitor {
  userInfo?: Partial<UserInfo>
  userPlatform?: UserPlatform
  devMode?: boolean
}

/** A change from one path to another, such as "/pages/home". There is no `from` when the app starts. */
export interface PageChange {
  to: string
  from?: string
}

/** The page that the guard opens in place of the one it refuses. Without a field, nothing opens. */
interface Detour {
  open?: string
  relaunch?: string
}

export const HOME = '/pages/home'
export const SIGN_IN = '/pages/login'
const PRESCRIPTIONS = '/pages/inquiry/prescription'
const DEVELOPER_SETTINGS = '/pages/dev-config'
const REQUEST_LOG = '/pages/popup/index'
const NEED_CERTIFICATION = ['/pages/patient/list', '/pages/message/index']

/** The page with which this user begins. */
export function firstScreen({ userInfo, userPlatform }: Visitor) {
  if (userPlatform?.platform === 'DataManage') return '/pages/dataManage/patient'
  return worksInPharmacy(userInfo) ? PRESCRIPTIONS : HOME
}

/**
 * What to open in place of a page that this visitor may not see, else undefined. Whether somebody is signed in is not
 * checked here: screens call `checkLogin`.
 */
export function detourFor({ to, from }: PageChange, visitor: Visitor): Detour | undefined {
  const { userInfo, userPlatform, devMode } = visitor

  // Only developers may open these pages. The server address can be changed there, and the token would be sent to the
  // new one.
  if ((to === DEVELOPER_SETTINGS || to === REQUEST_LOG) && !devMode) return {}
  // Doesn't open the sign-in screen twice, since several calls at once can learn that the session has ended.
  if (to === SIGN_IN && from === SIGN_IN) return {}

  const isUncertified = certificationStateOf(userInfo?.physician) === 'uncertified'
  if (isUncertified && isTabPath(from) && NEED_CERTIFICATION.includes(to))
    return { open: withQuery('/pages/user/identified', { redirect: from }) }
  if (worksInPharmacy(userInfo) && from === SIGN_IN && to !== PRESCRIPTIONS && to !== DEVELOPER_SETTINGS)
    return { relaunch: PRESCRIPTIONS }
  if (userPlatform?.platform === 'PatientManage' && to.includes('dataManage')) return { open: HOME }
}
