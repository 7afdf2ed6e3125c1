import { getUrlParams } from '@/common/queryText'
import { envMap, type Env } from '@/common/server/environment'

/** The data of a session that a developer has typed or scanned. */
export interface DevSignIn {
  /** The session's token. An empty one keeps the current token. */
  token: string
  userId: string
  isMock?: string
  /** The server environment, which the app uses from its next start on. */
  env?: Env
}

/** The session data in a scanned code. Undefined for any other code. */
export function scannedSignIn(text: string): DevSignIn | undefined {
  const { token, user_id: userId, is_mock, ENV } = getUrlParams(text)
  if (!token || !userId) return undefined
  const env = envMap.find(({ name }) => name === ENV?.toUpperCase())?.name
  return { token, userId, isMock: is_mock || undefined, env }
}

/** Part of a token: enough to tell two tokens apart, and nothing of a short one. */
export function maskedToken(token: string | undefined): string {
  if (!token) return ''
  return `********${token.length >= 16 ? token.slice(-4) : ''}`
}
