import { ACCOUNTS, SIGN_IN_CODE } from '../../sandbox/seed/accounts'
import type { Sandbox } from '../../sandbox/server'
import type { App } from './app'

/** Fills in the sign-in screen and taps its button. Only journeys about signing in need this. */
export async function signIn(
  { screen }: App,
  phoneNo: string = ACCOUNTS.doctor.phoneNo,
  code = SIGN_IN_CODE,
) {
  await screen.getByRole('textbox', { name: '手机号' }).fill(phoneNo)
  await screen.getByRole('textbox', { name: '验证码' }).fill(code)
  await screen.getByRole('checkbox', { name: '同意用户服务协议和隐私政策' }).check()
  await screen.getByRole('button', { name: '登录', exact: true }).click()
}

/**
 * Makes the reply to the next call to `path` say that the sign-in has ended. After the control `endSignIn`, any call
 * may get that reply: also one that the app makes by itself, which would open the sign-in screen before the journey's
 * next tap.
 */
export const endSignInAt = ({ control }: Sandbox, path: string) => control('failNext', { path, code: -1 })
