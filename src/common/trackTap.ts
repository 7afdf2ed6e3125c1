import { logger } from '@/platform/logger'
import { nowText } from './dates'
import { storage } from './storage'

/** Tracks an event together with who caused it and when. */
export function trackTap(event: string, fields: object = {}) {
  logger.track(event, { user_id: storage.get('userInfo')?.id, create_time: nowText(), ...fields })
}
