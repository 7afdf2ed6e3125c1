import { ref } from 'vue'
import { developerSetting, setEnv, strayHost } from '@/common/server/environment'
import { storage } from '@/common/storage'
import { useScreen } from '@/composables/useScreen'
import { settings } from '@/platform/settings'
import { appInfo } from '@/platform/system'
import { onPageShow } from '@/runtime/page'

const TAPS_TO_SWITCH_ON = 10
const LONGEST_PAUSE = 5000

const isOn = () => developerSetting('dev_mode') === true

/**
 * The developer flag and another server's address, read anew whenever the page shows, and the sign-in screen's two ways
 * to switch the flag on.
 */
export function useDevMode() {
  const isDevMode = ref(isOn())
  const server = ref(strayHost())
  onPageShow(() => {
    isDevMode.value = isOn()
    server.value = strayHost()
  })

  function switchOn() {
    storage.set('dev_mode', true)
    isDevMode.value = isOn()
  }

  let taps = 0
  let lastTapAt = 0

  function countTap() {
    taps = Date.now() - lastTapAt < LONGEST_PAUSE ? taps + 1 : 1
    lastTapAt = Date.now()
    if (settings.developerScreens && taps % TAPS_TO_SWITCH_ON === 0) switchOn()
  }

  /** A version such as 1.2.3.4 marks a build for testers. */
  async function adoptTestBuild() {
    const { version } = await appInfo()
    if (!settings.developerScreens || version.split('.').length <= 3 || isOn()) return
    switchOn()
    setEnv('UAT')
  }

  return { isDevMode, server, countTap, adoptTestBuild }
}

/** For the developer's own pages, which a link must not open: leaves unless developer mode is on. */
export function leaveUnlessDevMode(): boolean {
  const screen = useScreen()
  if (!isOn()) void screen.leave()
  return isOn()
}
