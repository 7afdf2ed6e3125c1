import dayjs from 'dayjs'
import type { ResponseEnvelope } from '@/common/endpoints'
import { storage } from '@/common/storage'
import { logger } from '@/platform/logger'

const TIME = 'YYYY/MM/DD HH:mm:ss'

/** Notes when the doctor set out to create something, for the record that tells of its end. */
export const noteClickTime = () => storage.set('doctor_click_time', dayjs().format(TIME))

/** Tracks a write with the time at which the server took it. */
export function trackSuccess(event: string, { timestamp }: ResponseEnvelope, fields: object = {}) {
  logger.track(event, { ...fields, doctor_success_time: dayjs(timestamp && timestamp * 1000).format(TIME) })
}
