import { provider } from './providers'

declare module '@/platform/providers' {
  interface Providers {
    cache: { clear(): Promise<void> }
  }
}

/** Drops the pictures and files that a shell has kept. In a browser, the server's headers keep patients' out of it. */
export const clearShellFiles = async () => provider('cache')?.clear()
