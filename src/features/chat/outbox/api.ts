import type { ImMessage, OutgoingMessage } from '../api'
import type { Member } from '../input/compose'

/** A message that the doctor has sent, as it was at the tap. Kept until the server is known to have it. */
export interface Unsent {
  /** The doctor who wrote the message. It is sent only while this doctor is signed in. */
  userId?: string
  room: { id: string; teamId: string; patientId?: string }
  /** The chat's name as the doctor reads it: the patient's or the team's. */
  roomName: string
  outgoing: OutgoingMessage & { messageCode: string }
  /** When the doctor last tapped to send the message. */
  sentAt: number
  /**
   * Whether the message was picked on another page or in the album, which may have been open for long. The chat is then
   * checked before the message goes out.
   */
  fromPicker?: boolean
  /**
   * When the chat's queue last made progress: a message was sent, or an upload advanced. Progress after a break of a
   * minute doesn't count.
   */
  movedAt?: number
  /**
   * When a picture or an upload in the chat last made progress. Only messages other than pictures have this time: it
   * keeps them from being outdated, but the chat is still checked before they go out.
   */
  uploadedAt?: number
  /** When the chat was last checked and gave no reason to hold the message back. */
  lookedAt?: number
  /** The time of the newest message that the chat showed when the doctor sent this one. */
  after?: number
  /** The time of the newest message that the chat showed when the doctor sent this one again. */
  seen?: number
  /** The inquiry that the message belongs to. */
  tradeId?: string
  quoted?: ImMessage
  /** The text as it was typed, with the colleagues picked for its mentions, so that it can be edited again. */
  typed?: { text: string; picked: Member[] }
  /** Whether the colleagues must be loaded before the message goes out, to find out whom its "@" mentions. */
  needsColleagues?: boolean
  /** Whether the message was sent without a reply that confirms it. It may have arrived. */
  tried?: boolean
  /** `lost`: the network failed, and the message is sent again automatically. `waits`: it goes out only by a tap. */
  state?: 'lost' | 'waits'
  /** The code of the first message of the group that was held back together. One tap sends the whole group. */
  heldBy?: string
  /** Why the message waits for a tap, as the doctor reads it. */
  reason?: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The unsent messages of all chats, in the order in which the doctor last tapped to send them. */
    outbox: Unsent[]
    /**
     * The last messages that this phone has sent: their codes, and for a quote also the quoted message's id with the
     * text. By these the app knows which of the doctor's messages were sent on another phone.
     */
    sentHere: string[]
  }
}
