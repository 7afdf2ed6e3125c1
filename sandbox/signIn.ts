import type { CodeRequest } from '@/features/sign-in/api'
import { spendVerification } from './captcha'
import { issueToken } from './engine/sessions'
import { signAgreement } from './reception'
import { ACCOUNTS, SIGN_IN_CODE } from './seed/accounts'
import { AGREEMENT_TEXTS } from './seed/agreements'
import { qrCode } from './seed/pictures'
import { newUser, userOf, usersIn } from './seed/users'
import { control, refuse, serve, type Context } from './serve'
import { signingAddress } from './signing'
import { newId, table, type World } from './world'

const TRIES = 3

/** Failed attempts and expiry of an SMS code, by phone number. Numbers without an entry may use the fixed code. */
const codesIn = table(() => new Map<string, { wrongTries: number; expired?: boolean }>())

/** The users who have not accepted the latest agreements. */
const behindOnAgreementsIn = table(() => new Set<string>())

function sendCode({ phoneNumber, captchaVerification }: CodeRequest, { world }: Context) {
  if (!/^1\d{10}$/.test(phoneNumber)) refuse(-400, '手机号不正确')
  spendVerification(world, captchaVerification)
  codesIn(world).delete(phoneNumber)
  return {}
}

export function checkCode(world: World, phoneNo: string, typed: string) {
  const code = codesIn(world).get(phoneNo) ?? { wrongTries: 0 }
  codesIn(world).set(phoneNo, code)
  if (code.expired) refuse(-98, '验证码已过期')
  if (typed !== SIGN_IN_CODE) code.wrongTries += 1
  if (code.wrongTries >= TRIES) refuse(-97, '验证码错误次数过多')
  if (typed !== SIGN_IN_CODE) refuse(-99, '验证码错误')
  codesIn(world).delete(phoneNo)
}

export function register(world: World, phoneNo: string) {
  const user = newUser(newId(world, 'user'), phoneNo)
  usersIn(world).push(user)
  return user
}

export const signIn = serve(
  {
    '/actions/sms/send': sendCode,
    '/actions/call/send': sendCode,
    '/user/login': ({ phoneNo, captcha }, { world }) => {
      checkCode(world, phoneNo, captcha)
      const user = usersIn(world).find((user) => user.phoneNo === phoneNo) ?? register(world, phoneNo)
      return { data: user, token: issueToken(world, user.id) }
    },
    '/userProtocol/check': (_, { world, user }) => ({
      data: { isLatest: !behindOnAgreementsIn(world).has(user.id) },
    }),
    '/userProtocol/consent': ({ consent }, { world, user }) => {
      if (consent) behindOnAgreementsIn(world).delete(user.id)
      return {}
    },
    '/physician/checkOnlineProtocol': (_, { user }) => {
      user.userReception = { ...user.userReception, isHomepageBullet: false }
      return {}
    },
    '/physician/signature/getSignUrl': (_, { world, user }) => ({
      data: { shortUrl: signingAddress(world, {}, () => signAgreement(world, user)) },
    }),
  },
  {
    title: '登录',
    open: ['/actions/sms/send', '/actions/call/send', '/user/login'],
    metaData: () => AGREEMENT_TEXTS,
    controls: {
      expireCode: control(
        '让验证码过期',
        { phoneNo: ACCOUNTS.doctor.phoneNo as string },
        ({ phoneNo }, world) => {
          codesIn(world).set(phoneNo, { wrongTries: 0, expired: true })
        },
      ),
      updateAgreements: control('发布新版用户协议和隐私政策', {}, (_, world) => {
        for (const { id } of usersIn(world)) behindOnAgreementsIn(world).add(id)
      }),
      askToSign: control('登录后提示签署执业协议', { user: 'doctor' }, (args, world) => {
        const user = userOf(world, args.user)
        user.userReception = { ...user.userReception, isHomepageBullet: true }
      }),
      signInCode: control('生成“模拟登录”的二维码', { user: 'doctor', ENV: '' }, ({ user, ENV }, world) => {
        const { id } = userOf(world, user)
        const text = `${world.origin}/?token=${issueToken(world, id)}&user_id=${id}&is_mock=true&ENV=${ENV}`
        return { text, picture: qrCode(world, text) }
      }),
    },
  },
)
