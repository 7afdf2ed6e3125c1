/** The grades of a network connection, from the best to the worst. */
export const NETWORK_QUALITIES = ['excellent', 'good', 'poor', 'bad', 'veryBad', 'down'] as const
export type NetworkQuality = (typeof NETWORK_QUALITIES)[number] | 'undetermined'

export type VideoQuality = 'high' | 'low'

/** The id of this device in `stream` and in volume reports. */
export const OWN_ID = 0

/** What a device needs to join the channel of a video meeting. */
export interface Admission {
  appId: string
  channel: string
  token: string
  uid: number
}

/** What the engine reports about a meeting. No event is raised for the own `uid`. */
export interface EngineEvents {
  /** A member has joined. Also called once for every member who is already there at the join. */
  joined(uid: number): void
  offline(uid: number): void
  audio(uid: number, on: boolean): void
  video(uid: number, on: boolean): void
  /** How loud the members speak: twice a second, from 0 to 255. A member who is not listed is silent. */
  volume(report: { uid: number; volume: number }[]): void
  network(quality: NetworkQuality): void
  /** The camera has stopped by itself and is off now. */
  cameraFailed(): void
  microphoneFailed(): void
  /**
   * This device was put out of the meeting: the channel does not take its token, or another device has joined with the
   * same `uid`.
   */
  expelled(reason: 'refused' | 'replaced'): void
}

/** The sound and video of a meeting. The engine plays every member's sound itself; the screen draws only the videos. */
export interface MeetingEngine {
  /**
   * Joins the meeting, with microphone and camera off. Resolves when the first attempt is over; after a lost connection
   * the engine keeps trying.
   */
  join(admission: Admission): Promise<void>
  /** Leaves the meeting: closes the connections, stops all capture and drops the background. May be called twice. */
  leave(): Promise<void>
  /**
   * Switches the microphone. Like the two calls for the camera, this resolves with what is really on, and rejects when
   * the device can't be started.
   */
  setMicrophone(on: boolean): Promise<boolean>
  setCamera(on: boolean): Promise<boolean>
  flipCamera(): Promise<boolean>
  /** Switches between loudspeaker and earpiece. Resolves with false where the app can't choose. */
  setSpeaker(on: boolean): Promise<boolean>
  /** Asks for a member's video in another quality. At first videos arrive in low quality. */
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
    /** A hosted service for the sound and video of meetings, in place of the browser's own connections. */
    meetingEngine: { create(events: EngineEvents): MeetingEngine }
    /** The choice between loudspeaker and earpiece, which only a shell has. */
    audioRoute: { setSpeakerphone(on: boolean): Promise<void> }
  }
}
