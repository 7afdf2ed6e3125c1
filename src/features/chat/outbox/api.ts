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
  /** The time of the newest message that the chat showed when the doctor sent this one. */
  after?: number
  quoted?: ImMessage
  /** The text as it was typed, with the colleagues picked for its mentions, so that it can be edited again. */
  typed?: { text: string; picked: Member[] }
  /** Whether the colleagues must be loaded before the message goes out, to find out whom its "@" mentions. */
  needsColleagues?: boolean
  /** Whether the message was sent without a reply that confirms it. It may have arrived. */
  tried?: boolean
  /** `lost`: the network failed, and the message is sent again automatically. `waits`: it goes out only by a tap. */
  state?: 'lost' | 'waits'
  /** Why the message waits, or when it goes out, as the doctor reads it. */
  reason?: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The unsent messages of all chats, in the order in which the doctor last tapped to send them. */
    outbox: Unsent[]
  }
}
