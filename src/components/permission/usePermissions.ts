import { onScopeDispose } from 'vue'
import { useLayer } from '@/composables/useLayer'
import {
  checkPermissionAuth,
  hasSystemPermissions,
  openAppSettings,
  requestPermission,
  type PermissionKey,
} from '@/platform/permissions'
import { systemInfo } from '@/platform/system'
import { showModal } from '@/runtime/dialog'
import { goBack } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'

const MAX_REFUSALS = 3
const PICTURE_PERMISSIONS = ['CAMERA', 'WRITE_EXTERNAL_STORAGE'] as const

/**
 * Whether the system asks for permissions by itself. iOS does so when a device is first used; the app can only check
 * them.
 */
export const systemAsksItself = () => hasSystemPermissions() && systemInfo().platform === 'ios'

/**
 * Opens the settings where a permission is switched on. A browser has no such page to open, so a toast gives
 * directions.
 */
async function goToSettings() {
  if (!(await openAppSettings())) msg('请在浏览器或系统的设置中开启权限')
}

/** Tells the doctor that the microphone is off, and offers to open the settings. */
export async function reportMicrophoneOff() {
  const notice = { title: '提示', content: '您没有开启麦克风权限,请开启后重试', showCancel: true }
  if (await showModal(notice)) await goToSettings()
}

async function offerSettings() {
  const accepted = await showModal({
    title: '温馨提示',
    content: '还没有该权限，立即去设置开启？',
    cancelText: '取消',
    confirmText: '去设置',
  })
  if (accepted) await goToSettings()
  return accepted
}

/**
 * Asks for permissions of the device, such as the camera, while a card explains why: `if (await
 * permissions.ask('CAMERA')) …`.
 */
export function usePermissions() {
  const card = useLayer(() => import('./OxAuthpup.vue'))
  const refuseNum: Partial<Record<PermissionKey, number>> = {}
  let leaveTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(leaveTimer))

  /**
   * Counts how often the doctor has refused. After the third time a toast says what to do. Returns how long the toast
   * shows, in ms.
   */
  function countRefusal(key: PermissionKey) {
    refuseNum[key] = ((refuseNum[key] ?? 0) + 1) % MAX_REFUSALS
    if (refuseNum[key] > 0) return 0
    msg('您已拒绝权限3次，为了您更好的体验，请前往设置中心开启权限', 3000)
    return 3000
  }

  /**
   * Asks for one permission. True if it is held or is granted now. With `back`, the page closes after a refusal for
   * good.
   */
  async function ask(key: PermissionKey, { back = false } = {}): Promise<boolean> {
    if (await checkPermissionAuth(key)) return true
    if (systemAsksItself()) {
      await offerSettings()
      return false
    }
    await card.show(() => ({ permissionID: key, onClose: card.hide }))
    const answer = await requestPermission(key)
    if (answer === 'blocked') {
      const wait = (await offerSettings()) ? 800 : countRefusal(key)
      clearTimeout(leaveTimer)
      if (back) leaveTimer = setTimeout(() => goBack(), wait)
    }
    if (answer !== 'denied') card.hide()
    return answer === 'granted'
  }

  /**
   * Asks for the permissions that a device needs, right before it is used. True if all of `keys` were held already.
   * Otherwise this asks for them in turn and gives false, and the doctor taps again.
   */
  async function ready(...keys: PermissionKey[]): Promise<boolean> {
    if (systemAsksItself()) return true
    const held = await Promise.all(keys.map((key) => checkPermissionAuth(key)))
    const missing = keys.filter((_, index) => !held[index])
    for (const key of missing) if (!(await ask(key))) break
    return missing.length === 0
  }

  /** Asks for the microphone before a form switches to voice. True if it may be used. */
  const forVoice = async () => systemAsksItself() || ask('RECORD_AUDIO')

  return { ask, ready, forVoice, forPictures: () => ready(...PICTURE_PERMISSIONS) }
}
