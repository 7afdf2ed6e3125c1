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
 * Whether developer mode is on, and which other server the app uses, read anew whenever the page shows. Also the two
 * ways in which the sign-in screen turns developer mode on.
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

  /** Turns developer mode on in a build for testers. Such a build has a version with four parts, like 1.2.3.4. */
  async function adoptTestBuild() {
    const { version } = await appInfo()
    if (!settings.developerScreens || version.split('.').length <= 3 || isOn()) return
    switchOn()
    setEnv('UAT')
  }

  return { isDevMode, server, countTap, adoptTestBuild }
}

/** Leaves the page unless developer mode is on. For the pages of developers, which a link must not open. */
export function leaveUnlessDevMode(): boolean {
  const screen = useScreen()
  if (!isOn()) void screen.leave()
  return isOn()
}
