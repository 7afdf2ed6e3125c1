import dayjs from 'dayjs'
import { logger } from '@/platform/logger'
import { storage } from './storage'

/** Tracks an event together with who caused it and when. */
export function trackTap(event: string, fields: object = {}) {
  const create_time = dayjs().format('YYYY-MM-DD HH:mm:ss')
  logger.track(event, { user_id: storage.get('userInfo')?.id, create_time, ...fields })
}
