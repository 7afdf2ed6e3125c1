import { inject, type InjectionKey } from 'vue'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import type { Trade } from '@/features/orders/api'
import type { ImMessage } from '../api'
import type { Viewing } from './useViewing'

/**
 * What the cards in a list of messages can use, such as the picture viewer. If an operation is absent, the cards hide
 * its button.
 */
export interface MessageContext {
  viewing: Viewing
  /** Whether a message was withdrawn. Other messages may still quote it. */
  isWithdrawn?(id?: string | null): boolean
  /** Whether the list is the read-only history. It draws all messages on the left, and fewer kinds of them. */
  inHistory?: boolean
  /** Whether the room has only doctors, and no patient. */
  isAmongDoctors?: boolean
  /** From where the doctor opened the chat, such as an order. The patient's page gets this in its address. */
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
  /** Handles a long press on a message. `box` is the element with the message's content. */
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

/**
 * Whether a person has sent the message. Messages that the server writes in the doctor's name have no code and no
 * quote.
 */
export const isSentByPerson = ({ messageCode, referenceMessageId }: ImMessage) =>
  !!(messageCode || referenceMessageId)

/** Whether this doctor is one of those whom a message names. The server may give their names alone. */
export function isMe({ userId, name }: { userId?: string; name?: string }) {
  const user = storage.get('user')
  return userId ? userId === user?.id : !!name && name === user?.physician?.name
}

/** The name of a message's sender, with a relative's relation to the patient: "林半夏(女儿)". */
export const senderLabel = ({ senderName, patientRelationShip }: ImMessage) =>
  senderName && patientRelationShip ? `${senderName}(${patientRelationShip})` : (senderName ?? '')

/** The props of every message card. */
export interface CardProps {
  item: ImMessage
  /** Whether the message is from this doctor. It is then drawn on the right. */
  own?: boolean
  /** The address of the thumbnail of a picture that is still on this phone; empty until the thumbnail is made. */
  tile?: string
}
