import { openAppSettings } from '@/platform/permissions'
import { msg } from '@/runtime/toast'

/** Leads to where a permission is switched on; a browser has no such page to open, so it gets directions. */
export async function goToSettings() {
  if (!(await openAppSettings())) msg('请在浏览器或系统的设置中开启权限')
}
