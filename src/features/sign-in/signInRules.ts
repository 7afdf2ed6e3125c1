import { isDigits } from '@/common/digits'
import type { PlatformRole } from '@/common/user'
import { parseAddress } from '@/runtime/address'
import { linkTo } from '@/urls/links'
import { isRoute, type Route } from '@/urls/pageTable'

export const CODE_LENGTH = 4

/** What is wrong with a finished phone number; empty when nothing is. */
export function phoneFault(phoneNo: string): string {
  if (!phoneNo.trim()) return '请输入手机号'
  return /^1\d{10}$/.test(phoneNo) ? '' : '手机号不正确'
}

/** What is already wrong with a phone number that is still being typed. */
export const typingFault = (phoneNo: string) =>
  phoneNo && !(phoneNo.startsWith('1') && isDigits(phoneNo, 1, 11)) ? '手机号不正确' : ''

export const codeFault = (captcha: string) =>
  captcha && !isDigits(captcha, 1, CODE_LENGTH) ? `验证码是${CODE_LENGTH}位数字` : ''

export const canSignIn = (form: { phoneNo: string; captcha: string }) =>
  !phoneFault(form.phoneNo) && isDigits(form.captcha, CODE_LENGTH)

/**
 * The pages that a sign-in must not lead to. Its target `cb` may come from a link, so it may not be a page that links
 * must not open, nor the sign-in itself.
 */
const NO_LANDING: Route[] = ['pages/login', 'pages/signView', 'pages/dev-config', 'pages/popup/index']

/** The address of the first screen after a sign-in. */
export function landingAddress(cb: string | undefined, platform: PlatformRole | undefined): string {
  if (platform === 'DataManage') return linkTo('pages/dataManage/patient')
  const { route, address } = parseAddress(cb ?? '')
  return isRoute(route) && !NO_LANDING.includes(route) ? address : linkTo('pages/home')
}
