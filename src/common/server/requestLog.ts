import { storage } from '../storage'
import { developerSetting } from './environment'

export interface LoggedRequest {
  url: string
  query: unknown
  result: unknown
}

declare module '../storage' {
  interface StorageKeys {
    /** The last call to each address with its reply, kept in developer mode. */
    requestTree: Record<string, LoggedRequest>
  }
}

function withoutToken(entry: LoggedRequest): LoggedRequest {
  const token = storage.get('token')
  const text = JSON.stringify(entry, (name, value) => {
    if (name === 'token') return undefined
    return token && typeof value === 'string' ? value.replaceAll(token, '{token}') : value
  })
  return JSON.parse(text)
}

export function logRequest(address: string, entry: LoggedRequest) {
  if (!developerSetting('dev_mode')) return
  storage.set('requestTree', { ...storage.get('requestTree'), [address]: withoutToken(entry) })
}

storage.remove('requestTree')
