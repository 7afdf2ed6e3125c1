import { logger } from '@/platform/logger'
import { nowText } from './dates'
import { storage } from './storage'

/** Sends an analytics event with the user's id and the time. */
export function trackTap(event: string, fields: object = {}) {
  logger.track(event, { user_id: storage.get('userInfo')?.id, create_time: nowText(), ...fields })
}
