import { computed, reactive, ref } from 'vue'
import { request } from '@/common/server/httpClient'
import { readMetaData } from '@/common/server/metaData'
import { useLayer } from '@/composables/useLayer'
import { useSubmit } from '@/composables/useSubmit'
import { msg } from '@/runtime/toast'
import { phoneFault } from './signInRules'
import { useCountdown } from './useCountdown'

const CHANNELS = {
  msg: { path: '/actions/sms/send', sentText: '验证码已发送' },
  voice: { path: '/actions/call/send', sentText: '已发送，请注意接听语音来电' },
} as const

const SECONDS_BETWEEN_CODES = 60

interface CodeRequestOptions {
  phoneNo: () => string
  /** Shows what is wrong with the phone number. */
  onFault: (text: string) => void
  /** Called when the server is asked for a code. */
  onAsked?: () => void
  onSent?: () => void
  /** Called when the doctor asks for a code during the countdown. */
  onTooSoon?: () => void
}

/**
 * Asks the server for a one-time code for the sign-in: tests the phone number, shows the captcha if the server wants
 * one, and counts down to the next request.
 */
export function useCodeRequest({ phoneNo, onFault, onAsked, onSent, onTooSoon }: CodeRequestOptions) {
  const channel = ref<keyof typeof CHANNELS>('msg')
  const { remaining, hasEnded, start } = useCountdown(SECONDS_BETWEEN_CODES)
  const captcha = useLayer(() => import('./components/ClickWordCaptcha.vue'))

  async function solveCaptcha() {
    const verification = await new Promise<string | undefined>((onDone, onFailure) => {
      captcha.show(() => ({ onDone })).catch(onFailure)
    }).catch(() => void msg('网络不稳定'))
    captcha.hide()
    return verification
  }

  /** Asks for a code by SMS or by a call. Without a channel it uses the last one again. */
  const ask = useSubmit(async (wanted: keyof typeof CHANNELS = channel.value) => {
    if (remaining.value) return onTooSoon?.()
    channel.value = wanted
    const setting = await readMetaData('captchaSetting')
    if (!setting) return

    const phoneNumber = phoneNo()
    const fault = phoneFault(phoneNumber)
    if (fault) return onFault(fault)

    const captchaVerification = setting.captchaTurnOn ? await solveCaptcha() : ''
    if (captchaVerification === undefined) return

    onAsked?.()
    const { path, sentText } = CHANNELS[wanted]
    const body = {
      authType: 'PhoneNumber',
      phoneNumber,
      smsTemplateType: 'Login',
      captchaVerification,
    } as const
    const reply = await request(path, body)
    if (!reply.success) return
    start()
    msg(sentText)
    onSent?.()
  })

  return reactive({
    ask,
    channel,
    counting: computed(() => remaining.value > 0),
    /** Whether a countdown has run out, so that the first code may not have arrived. */
    hasEnded,
    /** The text of the link that asks for a code. */
    tips: computed(() => {
      if (remaining.value) return `${remaining.value}s`
      return hasEnded.value ? '重新获取' : '获取验证码'
    }),
  })
}
