import { reactive } from 'vue'
import {
  envMap,
  getAppVersion,
  getEnv,
  getHost,
  isSecureAddress,
  setAppVersion,
  setEnv,
  setHost,
  type Env,
} from '@/common/server/environment'
import { clearStorage, storage } from '@/common/storage'
import { useQrScan } from '@/components/scanner/useQrScan'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useToastAndLeave } from '@/composables/useToastAndLeave'
import { onPageShow } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { logout } from '@/store/user'
import { linkTo } from '@/urls/links'
import { maskedToken, scannedSignIn, type DevSignIn } from './devSignIn'

declare module '@/common/storage' {
  interface StorageKeys {
    /** The route that a developer last jumped to. */
    jumpPagePath: string
  }
}

const readSettings = () => ({
  curEnv: getEnv(),
  curUrl: getHost() || (envMap.find(({ name }) => name === 'LOCAL')?.api ?? ''),
  maskedToken: maskedToken(storage.get('token')),
  appVersion: getAppVersion(),
  jumpPagePath: storage.get('jumpPagePath') ?? '',
})

/** What the developer settings show, and what changing each of them does. */
export function useDevSettings() {
  const screen = useScreen()
  const store = useStore()
  const finish = useToastAndLeave()
  const scanCode = useQrScan()

  const current = reactive(readSettings())
  const refresh = () => Object.assign(current, readSettings())
  onPageShow(refresh)

  // `switchEnvironment` and `changeAddress` sign out before they change the server, so that the sign-out goes to the
  // server that issued the token.
  function switchEnvironment(env: Env) {
    storage.set('dev_mode', true)
    if (env === 'CUSTOM') setHost(current.curUrl)
    else void logout(true)
    setEnv(env)
    void screen.relaunch(linkTo('pages/login'))
  }

  function changeAddress(address: string) {
    if (!isSecureAddress(address)) return msg('请输入 https 地址（本机可用 http）')
    void logout()
    setHost(address)
    refresh()
  }

  const signInAs = useSubmit(async ({ token, userId, isMock, env }: DevSignIn) => {
    if (token) store.setToken(token)
    store.setUser({ id: userId })
    storage.set('is_mock', isMock)
    if (env) storage.set('ENV', env)
    refresh()
    await finish('设置成功', { leave: () => screen.relaunch(linkTo('pages/home')) })
  })

  async function signInByCode() {
    const text = await scanCode()
    if (!text) return
    const signIn = scannedSignIn(text)
    if (!signIn) return msg('这不是登录二维码')
    clearStorage()
    await signInAs(signIn)
  }

  async function clearAll() {
    if (!(await screen.ask({ title: '操作确认', content: '确定清空缓存么' }))) return
    clearStorage()
    refresh()
    msg('缓存已清除！')
  }

  function reportVersion(version: string) {
    setAppVersion(version)
    refresh()
  }

  function jumpTo(address: string) {
    storage.set('jumpPagePath', address)
    refresh()
    void screen.relaunch(address)
  }

  function switchOff() {
    storage.set('dev_mode', false)
    void screen.leave()
  }

  return {
    current,
    switchEnvironment,
    changeAddress,
    signInAs,
    signInByCode,
    clearAll,
    reportVersion,
    jumpTo,
    switchOff,
  }
}
