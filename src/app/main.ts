import './olderBrowsers'
import './taps'
// Lets a mouse swipe carousels, rows and wheels.
import '@vant/touch-emulator'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/styles/base.css'
import { onSignInEnded, onUpdateAsked } from '@/common/server/httpClient'
import { ownsStorage } from '@/common/server/session'
import { ownHosts } from '@/common/webAddress'
import { markBrokenPictures } from '@/platform/brokenPictures'
import { confineIframes, nextPaint } from '@/platform/frame'
import { isEmbedded } from '@/platform/hostApp'
import { keepSizeWhileTyping, pasteInOneLine, takeWordsAsTyped, trimLines } from '@/platform/keyboard'
import { onBackKey, putAppAside, watchForeground } from '@/platform/lifeCycle'
import { loadScript } from '@/platform/loadScript'
import { logger } from '@/platform/logger'
import { settings } from '@/platform/settings'
import { loadShellServices } from '@/platform/shell'
import { loadSecrets } from '@/platform/storage'
import { hasUnsavedEdits, requestBack, setForeground } from '@/runtime/navigation'
import { handleSessionEnd } from '@/store/user'
import App from './App.vue'
import { reportErrors } from './errorReport'
import { forgetLastRun, onHide, onLaunch, onShow, resumeSignIn } from './lifeCycle'
import { loadTable, openFirstPage } from './navigationSetup'

const app = createApp(App).use(createPinia())
reportErrors(app)
confineIframes([...ownHosts(), ...settings.signingHosts])
onSignInEnded(handleSessionEnd)
onUpdateAsked(async (source) => (await loadScript(() => import('@/common/server/update'))).updateApp(source))
// The browser asks before it closes a tab with unsaved edits, but not after a sign-out in another tab.
addEventListener('beforeunload', (event) => ownsStorage() && hasUnsavedEdits() && event.preventDefault())
markBrokenPictures()
takeWordsAsTyped()
pasteInOneLine()
trimLines()
keepSizeWhileTyping()
void onBackKey(() => requestBack() || putAppAside())

// Mounting removes the launch picture, so the first page loads before that.
void loadSecrets()
  .then(() => isEmbedded || forgetLastRun())
  .then(() => Promise.all([resumeSignIn(), loadShellServices()]))
  .then(openFirstPage)
  .finally(async () => {
    app.mount('#app')
    watchForeground({ show: () => setForeground(true), hide: () => setForeground(false) })
    // An embedded copy only shows its page: the app around it owns the storage, the socket and the reports.
    if (isEmbedded) return
    // The first page is drawn before the socket and the reports start, which would delay it.
    await nextPaint()
    loadTable().catch(logger.errLogger)
    onLaunch()
    onShow()
    watchForeground({ show: onShow, hide: onHide })
  })
