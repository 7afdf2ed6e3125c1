import { provider } from './providers'

declare module '@/platform/providers' {
  interface Providers {
    cache: { clear(): Promise<void> }
  }
}

/**
 * Clears a shell's cache of pictures and files. In a browser, the server's headers keep patients' files out of the
 * cache.
 */
export const clearShellFiles = async () => provider('cache')?.clear()
