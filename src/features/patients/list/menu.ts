import dayjs from 'dayjs'
import { logger } from '@/platform/logger'
import { openPage } from '@/runtime/navigation'
import { useStore } from '@/store/central'

/** In the order of their analytics codes. */
const ENTRIES = [
  '患者报到',
  '转移申请',
  '预警提示',
  'EPRO反馈',
  '群发消息',
  '管理计划',
  'PRO统计',
  '数据概览',
] as const

export type MenuName = (typeof ENTRIES)[number]

/** Reports the tap on an entry of the patients tab and follows it. */
export function openMenuEntry(name: MenuName, address: string) {
  logger.track('doc_patient_menu', {
    user_id: useStore().userInfo?.id,
    create_time: dayjs().format('YYYY-MM-DD HH:mm:ss'),
    name,
    type: ENTRIES.indexOf(name),
  })
  return openPage(address)
}
