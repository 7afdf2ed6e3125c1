import type { Call } from '@/common/server/endpoints'

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** The QR codes that the server finds in a stored picture. */
    '/media/file/image/qr': Call<{ attachment: string }, { data?: { codeResults?: { data: string }[] } }>
  }
}
