/**
 * Services that only the shell or a vendor can give. Each service adds its interface here with
 * `declare module '@/platform/providers'`.
 */
export interface Providers {}

declare global {
  /**
   * The services of this device, filled in before the app's script runs: by the shell's own script, or by a browser
   * test.
   */
  var tavioProviders: Partial<Providers> | undefined
}

/** Thrown by a service that has no provider on this device. */
export class NotAvailableError extends Error {
  constructor(readonly service: string) {
    super('当前设备不支持此功能')
  }
}

/** The provider of a service, if this device has one. */
export const provider = <Name extends keyof Providers>(name: Name): Providers[Name] | undefined =>
  globalThis.tavioProviders?.[name]

/** The provider of a service; throws `NotAvailableError` without one. */
export function requireProvider<Name extends keyof Providers>(name: Name): Providers[Name] {
  const found = provider(name)
  if (!found) throw new NotAvailableError(name)
  return found
}

/** @public Supplies a provider from code, or takes it away. */
export function supplyProvider<Name extends keyof Providers>(name: Name, service?: Providers[Name]) {
  globalThis.tavioProviders = { ...globalThis.tavioProviders, [name]: service }
}
