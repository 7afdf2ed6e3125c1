import type { Call, Write } from '@/common/server/endpoints'

export interface CodeRequest {
  authType: 'PhoneNumber'
  phoneNumber: string
  smsTemplateType: 'Login'
  /** Empty when no captcha was asked for. */
  captchaVerification: string
}

export interface CaptchaPuzzle {
  originalImageBase64: string
  token: string
  /** When given, the points travel enciphered with it. */
  secretKey?: string
  /** The words to tap, in order. */
  wordList: string[]
}

interface CaptchaReply {
  /** "0000" is a success. */
  repCode?: string
  repMsg?: string
  repData?: CaptchaPuzzle
}

declare module '@/common/server/metaData' {
  interface MetaData {
    captchaSetting: { captchaTurnOn?: boolean }
  }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/actions/sms/send': Note<CodeRequest>
    '/actions/call/send': Note<CodeRequest>
    '/captcha/custom/get': Call<
      { captchaType: 'clickWord'; clientUid: string; ts: number },
      { data?: CaptchaReply }
    >
    '/captcha/custom/check': Call<
      { captchaType: 'clickWord'; pointJson: string; token: string },
      { data?: CaptchaReply }
    >
    '/userProtocol/check': Call<{ userType: 'Doctor' }, { data?: { isLatest?: boolean } }>
    '/userProtocol/consent': Write<{ userType: 'Doctor'; consent: boolean }>
    /** Asks not to be reminded of the practice agreement at sign-in. */
    '/physician/checkOnlineProtocol': Write
    '/physician/signature/getSignUrl': Call<object, { data?: { shortUrl?: string } }>
  }
}
