import { trackTap } from '@/common/trackTap'
import type { Screen } from '@/composables/useScreen'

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
export function openMenuEntry(screen: Screen, name: MenuName, address: string) {
  trackTap('doc_patient_menu', { name, type: ENTRIES.indexOf(name) })
  return screen.open(address)
}
