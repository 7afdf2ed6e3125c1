import type { Call, Write } from '@/common/server/endpoints'

export interface CodeRequest {
  authType: 'PhoneNumber'
  phoneNumber: string
  smsTemplateType: 'Login'
  /** The proof that the doctor has solved the captcha; empty if none was asked for. */
  captchaVerification: string
}

export interface CaptchaPuzzle {
  originalImageBase64: string
  token: string
  /** The key that enciphers the tapped points. Without it they are sent as they are. */
  secretKey?: string
  /** The words to tap, in order. */
  wordList: string[]
}

interface CaptchaReply {
  /** The code of the result: "0000" is a success. */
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
    '/actions/sms/send': MinorWrite<CodeRequest>
    '/actions/call/send': MinorWrite<CodeRequest>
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
    /** Asks the server to stop reminding the doctor of the practice agreement at sign-in. */
    '/physician/checkOnlineProtocol': Write
    '/physician/signature/getSignUrl': Call<object, { data?: { shortUrl?: string } }>
  }
}
