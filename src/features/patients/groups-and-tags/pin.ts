import { write } from '@/common/server/write'
import type { Pin } from './api'

/** Pins a group, tag, article or template for the signed-in doctor, or unpins a pinned one. */
export const requestPinToggle = (
  { id, isSticky }: { id: string; isSticky?: boolean },
  type: Pin['type'],
  teamId: string,
) =>
  write(isSticky ? '/physician/mark/cancel/sticky' : '/physician/mark/add/sticky', {
    teamId,
    type,
    dataId: id,
  })
