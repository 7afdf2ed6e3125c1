import { useLayer } from '@/composables/useLayer'
import { usePermissions } from '../permission/usePermissions'

/**
 * Scans a QR code with the camera: `const scanCode = useQrScan()`, then `await scanCode()` gives the code's text, or
 * undefined when cancelled.
 */
export function useQrScan() {
  const viewfinder = useLayer(() => import('./QrViewfinder.vue'))
  const permissions = usePermissions()

  return async (): Promise<string | undefined> => {
    if (!(await permissions.ready('CAMERA'))) return undefined
    const text = await new Promise<string | undefined>((onDone) => void viewfinder.show(() => ({ onDone })))
    viewfinder.hide()
    return text
  }
}
