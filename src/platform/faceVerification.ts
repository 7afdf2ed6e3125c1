import { provider } from './providers'
import { systemInfo } from './system'

export interface FaceVerificationProvider {
  /** Shows `h5faceurl` full screen; calls back on reaching the return page `h5thirdurl`, then with its message. */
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

/** The native verification, which only an Android shell can have. */
export const faceVerification = () =>
  systemInfo().platform === 'android' ? provider('faceVerification') : undefined
