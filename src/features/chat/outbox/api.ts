import type { ImMessage, OutgoingMessage } from '../api'
import type { Member } from '../input/compose'

/** A message as it stood when it was sent, until the server is known to have it. */
export interface Unsent {
  /** Whose it is. It goes out in no other name. */
  userId?: string
  room: { id: string; teamId: string; patientId?: string }
  /** Whom it is for, as the doctor knows the chat. */
  roomName: string
  outgoing: OutgoingMessage & { messageCode: string }
  /** When the doctor last tapped for it. */
  sentAt: number
  /** It was chosen on another page or in the album, which may have lain open for long: the chat is looked at first. */
  fromPicker?: boolean
  /** When something last moved in its chat, before it had waited. */
  movedAt?: number
  /** For words: when an upload last moved there, without a break of a minute. They are looked at, but not outdated. */
  uploadedAt?: number
  /** When the chat was last looked at, and nothing spoke against it. */
  lookedAt?: number
  /** When the newest message came that the chat then showed. */
  after?: number
  /** The same at the doctor's latest tap, if that was another one. */
  seen?: number
  /** The inquiry that it belongs to. */
  tradeId?: string
  quoted?: ImMessage
  /** What stood in the box, for another change. */
  typed?: { text: string; picked: Member[] }
  /** Its "@" may name somebody, but the colleagues were not known. */
  needsColleagues?: boolean
  /** Went out without an answer, so it may have arrived. */
  tried?: boolean
  /** `lost` goes out again by itself, `waits` only by a tap. */
  state?: 'lost' | 'waits'
  /** The code of the message with which it was held. */
  heldBy?: string
  /** Why it waits. */
  reason?: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** Of all chats, in the order of the latest taps for them. */
    outbox: Unsent[]
    /** How the server's list names what this phone has sent last. */
    sentHere: string[]
  }
}
