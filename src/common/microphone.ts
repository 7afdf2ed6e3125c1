import { openAppSettings, requestPermission } from '@/platform/permissions'
import { showModal } from '@/runtime/dialog'

const ANSWERS = { granted: 1, denied: 0, blocked: -1 } as const

/** Asks for the microphone: 1 granted, 0 refused this time, -1 refused for good (then it offers the settings). */
export async function checkPermission() {
  const answer = await requestPermission('RECORD_AUDIO')
  if (answer === 'blocked') {
    const notice = { title: '提示', content: '您没有开启麦克风权限,请开启后重试', showCancel: true }
    showModal(notice).then((confirmed) => confirmed && openAppSettings())
  }
  return ANSWERS[answer]
}
