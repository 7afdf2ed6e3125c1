import dayjs from 'dayjs'
import { logger } from '@/platform/logger'
import type { ResponseEnvelope } from './server/endpoints'
import { storage } from './storage'

declare module '@/common/storage' {
  interface StorageKeys {
    /** When the doctor set out from the Orvena page to create a team or a template. */
    doctor_click_time: string
  }
}

const TIME = 'YYYY/MM/DD HH:mm:ss'

/** Stores the time at which the doctor began to create something, for the analytics event at the end. */
export const noteClickTime = () => storage.set('doctor_click_time', dayjs().format(TIME))

/** Sends an analytics event about a successful save, with the time at which the server took it. */
export function trackSuccess(event: string, { timestamp }: ResponseEnvelope, fields: object = {}) {
  logger.track(event, { ...fields, doctor_success_time: dayjs(timestamp && timestamp * 1000).format(TIME) })
}
