import { trackTap } from '@/common/trackTap'
import type { Screen } from '@/composables/useScreen'

/** The entries of the patients tab, in the order of their analytics codes. */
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

/** Opens an entry of the patients tab, and notes the tap for the analytics. */
export function openMenuEntry(screen: Screen, name: MenuName, address: string) {
  trackTap('doc_patient_menu', { name, type: ENTRIES.indexOf(name) })
  return screen.open(address)
}
