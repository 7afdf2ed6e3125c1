/** From the best to the worst. */
export const NETWORK_QUALITIES = ['excellent', 'good', 'poor', 'bad', 'veryBad', 'down'] as const
export type NetworkQuality = (typeof NETWORK_QUALITIES)[number] | 'undetermined'

export type VideoQuality = 'high' | 'low'

/** The id of this device in `stream` and in volume reports. */
export const OWN_ID = 0

export interface Admission {
  appId: string
  channel: string
  token: string
  uid: number
}

/** No event is raised for the own `uid`. */
export interface EngineEvents {
  /** Also once for every member who is already there at the join. */
  joined(uid: number): void
  offline(uid: number): void
  audio(uid: number, on: boolean): void
  video(uid: number, on: boolean): void
  /** Twice a second, from 0 to 255. A member who is not listed is silent. */
  volume(report: { uid: number; volume: number }[]): void
  network(quality: NetworkQuality): void
  /** The device stopped by itself and is off now. */
  cameraFailed(): void
  microphoneFailed(): void
  /** The channel does not take this token, or another device has joined with this `uid`. */
  expelled(reason: 'refused' | 'replaced'): void
}

/** Real-time sound and video. It plays every member's sound itself; the screen draws only the videos. */
export interface MeetingEngine {
  /** Captures nothing. Resolves when the first attempt is over; after a lost connection it keeps trying. */
  join(admission: Admission): Promise<void>
  /** Closes the connections, stops all capture and drops the background. May be called twice. */
  leave(): Promise<void>
  /** These resolve with what is really on, and reject when the device cannot be started. */
  setMicrophone(on: boolean): Promise<boolean>
  setCamera(on: boolean): Promise<boolean>
  flipCamera(): Promise<boolean>
  /** Resolves with false where the app can't choose between loudspeaker and earpiece. */
  setSpeaker(on: boolean): Promise<boolean>
  /** Videos arrive in low quality until asked otherwise. */
  setQuality(uid: number, quality: VideoQuality): void
  setBeauty(on: boolean): void
  /**
   * Hides the room behind the doctor, from the moment of this call. If that can't be done, this rejects and the
   * background effect is off.
   */
  setBackground(on: boolean): Promise<void>
  stream(uid: number): MediaStream | undefined
}

declare module '@/platform/providers' {
  interface Providers {
    /** A hosted media service, in place of the browser's own connections. */
    meetingEngine: { create(events: EngineEvents): MeetingEngine }
    /** Only a shell can choose between loudspeaker and earpiece. */
    audioRoute: { setSpeakerphone(on: boolean): Promise<void> }
  }
}
