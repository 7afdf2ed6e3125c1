import { requestPermission } from '@/platform/permissions'
import { showModal } from '@/runtime/dialog'
import { goToSettings } from './systemSettings'

const ANSWERS = { granted: 1, denied: 0, blocked: -1 } as const

/** Tells the doctor that the microphone is off, and leads to the settings. */
export async function reportMicrophoneOff() {
  const notice = { title: '提示', content: '您没有开启麦克风权限,请开启后重试', showCancel: true }
  if (await showModal(notice)) await goToSettings()
}

/** Asks for the microphone: 1 granted, 0 refused this time, -1 refused for good (then it offers the settings). */
export async function checkPermission() {
  const answer = await requestPermission('RECORD_AUDIO')
  if (answer === 'blocked') void reportMicrophoneOff()
  return ANSWERS[answer]
}
