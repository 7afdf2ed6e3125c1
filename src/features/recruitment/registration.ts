import type { Category } from '@/common/categories'
import { isDigits } from '@/common/digits'
import { CODE_LENGTH, phoneFault } from '@/features/sign-in/signInRules'

/** The codes of the job titles on offer, doctors' before nurses'. */
const TITLE_CODES = ['105', '1', '5', '2', '4', '3', '100', '101', '102', '103', '104']

/** The job titles that a colleague can choose from. */
export const offeredTitles = (titles: Category[]) =>
  titles.filter(({ code = '' }) => TITLE_CODES.includes(code))

export const emptyRegistration = () => ({
  name: '',
  careSiteName: '',
  phoneNo: '',
  captcha: '',
  consent: false,
})

export function registrationFault({
  name,
  careSiteName,
  phoneNo,
  captcha,
  consent,
}: ReturnType<typeof emptyRegistration>) {
  const checks: [passes: unknown, fault: string][] = [
    [name, '请输入您的姓名'],
    [careSiteName, '请输入您所在的医院'],
    [phoneNo, '请输入您的手机号'],
    [!phoneFault(phoneNo), '手机号码不正确'],
    [captcha, '请输入验证码'],
    [isDigits(captcha, CODE_LENGTH), '请输入正确的验证码'],
    [consent, '同意协议后方可登录'],
  ]
  return checks.find(([passes]) => !passes)?.[1]
}

/** The dialog after a registration, for a colleague with an account ("known") or without one. */
export const WELCOMES = {
  known: {
    title: '您已注册过Tavio',
    content: '您已在平台完成过注册，请立即前往Tavio开启患者管理之旅',
    confirmText: '立即前往',
  },
  new: {
    title: '恭喜完成第一步',
    content: '立即下载Tavio，完成身份认证即可开启患者管理之旅',
    confirmText: '立即下载',
  },
}

/** The agreements that a colleague accepts with the registration: their names by code. */
export const PROTOCOLS = { PhysicianUserAgreement: '用户协议', PhysicianPrivacyPolicy: '隐私政策' }
