import { provider } from './providers'
import { systemInfo } from './system'

export interface FaceVerificationProvider {
  /**
   * Shows the web page of the face verification, `h5faceurl`, full screen. Calls back on reaching the return page
   * `h5thirdurl`, then with its message.
   */
  startH5FaceVerify(
    pages: { h5faceurl: string; h5thirdurl: string },
    onReturnPage: () => void,
    onAnswer: (text: string) => void,
  ): void
  destroyH5Activity(): void
}

declare module '@/platform/providers' {
  interface Providers {
    faceVerification: FaceVerificationProvider
  }
}

/** The shell's own face verification, which only Android can have. */
export const faceVerification = () =>
  systemInfo().platform === 'android' ? provider('faceVerification') : undefined
