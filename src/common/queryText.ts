import { encodeQuery } from '@/runtime/address'

/** A record as an encoded query text, without "?". A value of -1 means "all" and is left out. */
export function setQueryConfig(fields: object): string {
  const chosen = Object.entries(fields).filter(([, value]) => value !== -1 && value !== '-1')
  return encodeQuery(Object.fromEntries(chosen))
}

/** The query fields of an outside address, as they are written: nothing is decoded. */
export function getUrlParams(address: string): Record<string, string | undefined> {
  const pieces = address.split('?')[1]?.split('&') ?? []
  return Object.fromEntries(
    pieces.filter(Boolean).map((piece) => {
      const [name, ...value] = piece.split('=')
      return [name, value.length ? value.join('=') : undefined]
    }),
  )
}

/** @public One query field of an outside address; empty if it is missing. */
export const getUrlParam = (address: string, name: string) => getUrlParams(address)[name] ?? ''
