// Lets a mouse swipe carousels, rows and wheels.
import '@vant/touch-emulator'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import '@/styles/base.css'
import { onSignInEnded, onUpdateAsked } from '@/common/httpClient'
import { onBackKey, quitApp, watchForeground } from '@/platform/lifeCycle'
import { requestBack } from '@/runtime/navigation'
import { endSignIn } from '@/store/user'
import App from './App.vue'
import { reportErrors } from './errorReport'
import { forgetLastRun, onHide, onLaunch, onShow } from './lifeCycle'
import { openFirstPage } from './pages'

const app = createApp(App).use(createPinia())
reportErrors(app)
onSignInEnded(endSignIn)
onUpdateAsked(async (source) => (await import('@/common/update')).updateApp(source))
onBackKey(() => requestBack() || quitApp())
forgetLastRun()

// Mounting replaces the launch picture, so it waits for the first page.
openFirstPage().finally(() => {
  app.mount('#app')
  onLaunch()
  onShow()
  watchForeground({ show: onShow, hide: onHide })
})
