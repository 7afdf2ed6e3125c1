import { provider, requireProvider } from './providers'
import { settings } from './settings'
import { appInfo, isShell } from './system'

/** What an update package holds: the app's own scripts and screens, or a whole new app. */
export type PackageKind = 'resources' | 'app'

export interface InstallerProvider {
  /**
   * Installs an update package. Resolves with false if it fails the installer's own checks; rejects on any other
   * failure.
   */
  install(file: Blob, kind: PackageKind): Promise<boolean>
  /** Whether the installer checks resource packages itself. The system always checks a whole app. */
  checksResources?: boolean
  /** The key with which update packages are checked, as the shell was built, for a build whose settings name none. */
  publicKey?: string
}

declare module '@/platform/providers' {
  interface Providers {
    installer: InstallerProvider
  }
}

/** Whether the app can install an update package by itself. */
export const canInstall = () => provider('installer') !== undefined

const SIGNATURE_BYTES = 64
const VERSION_BYTES = 4

/**
 * Checks a resource package: an ECDSA P-256 signature over all that follows it, the version code as four bytes, and the
 * content. Returns the content if it is ours and newer than the running app.
 */
async function verifiedContent(file: Blob): Promise<Blob | undefined> {
  const trusted = settings.updatePublicKey || provider('installer')?.publicKey
  if (!trusted || file.size < SIGNATURE_BYTES + VERSION_BYTES) return undefined
  const algorithm = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' }
  const spki = Uint8Array.from(atob(trusted), (sign) => sign.charCodeAt(0))
  const key = await crypto.subtle.importKey('spki', spki, algorithm, false, ['verify'])
  const bytes = new Uint8Array(await file.arrayBuffer())
  const signed = bytes.slice(SIGNATURE_BYTES)
  if (!(await crypto.subtle.verify(algorithm, key, bytes.slice(0, SIGNATURE_BYTES), signed))) return undefined
  const isNewer = new DataView(signed.buffer).getUint32(0) > Number((await appInfo()).versionCode)
  return isNewer ? file.slice(SIGNATURE_BYTES + VERSION_BYTES) : undefined
}

/** Installs an update package, or resolves with false if it fails verification. Rejects where nothing can install. */
export async function installVerified(file: Blob, kind: PackageKind): Promise<boolean> {
  const installer = requireProvider('installer')
  const content = kind === 'app' || installer.checksResources ? file : await verifiedContent(file)
  return !!content && installer.install(content, kind)
}

/** Opens the app's page in a store, or has the system fetch and install a package. Throws if the device refuses. */
export function openStorePage(address: string) {
  if (!/^(https?|market|itms-apps):\/\//i.test(address)) throw new Error('unsupported address')
  const opened = window.open(address, '_blank')
  if (opened) opened.opener = null
  // A shell hands the address to the system, and so has no window to return.
  else if (!isShell) throw new Error('the window was blocked')
}
