import { showModal } from '@/runtime/dialog'
import { goToSettings } from './systemSettings'

/** Tells the doctor that the microphone is off, and leads to the settings. */
export async function reportMicrophoneOff() {
  const notice = { title: '提示', content: '您没有开启麦克风权限,请开启后重试', showCancel: true }
  if (await showModal(notice)) await goToSettings()
}
