import { inject, type InjectionKey } from 'vue'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import type { Trade } from '@/features/orders/api'
import type { ImMessage } from '../api'
import type { Viewing } from './useViewing'

/** What a list of messages offers its cards. An absent operation hides its control. */
export interface MessageContext {
  viewing: Viewing
  /** Whether a message was withdrawn. Other messages may still quote it. */
  isWithdrawn?(id?: string | null): boolean
  /** All messages are drawn on the left, and fewer kinds are drawn. */
  inHistory?: boolean
  /** The room has only doctors, and no patient. */
  isAmongDoctors?: boolean
  /** Where the chat was opened from; the patient's page wants to know. */
  source?: string
  isFollowupVip?: boolean
  /** The patient's current inquiry. None once the patient has died. */
  order?: Trade
  selection?: {
    active: boolean
    allows(message: ImMessage): boolean
    has(message: ImMessage): boolean
    toggle(message: ImMessage): void
  }
  /** A long press on a message's content box. */
  press?(message: ImMessage, box: HTMLElement): void
  suggestions?: Record<'send' | 'edit' | 'dismiss', (suggestion: ImMessage) => unknown>
  /** Gives the patient one more free message. */
  giveMessage?(): unknown
}

export const MESSAGE_CONTEXT: InjectionKey<MessageContext> = Symbol('messages')

export function useMessageContext() {
  const context = inject(MESSAGE_CONTEXT)
  if (!context) throw new Error('A message is drawn outside a list of messages')
  return context
}

export const isOwn = ({ senderUserId }: ImMessage) => !!senderUserId && senderUserId === getUserId()

/** Whether this doctor is one of those whom a message names. The server may give their names alone. */
export function isMe({ userId, name }: { userId?: string; name?: string }) {
  const user = storage.get('user')
  return userId ? userId === user?.id : !!name && name === user?.physician?.name
}

/** "林半夏(女儿)" */
export const senderLabel = ({ senderName, patientRelationShip }: ImMessage) =>
  senderName && patientRelationShip ? `${senderName}(${patientRelationShip})` : (senderName ?? '')

/** What every card is given. */
export interface CardProps {
  item: ImMessage
  /** The message is from this doctor, and is drawn on the right. */
  own?: boolean
  /** The small copy of a picture that is still on this phone; empty until there is one. */
  tile?: string
}
