import { settings } from '@/platform/settings'

/** The preview service takes Base64 of the percent-encoded address, which keeps Chinese names intact. */
export const previewAddress = (url: string) =>
  `${settings.documentPreview}/onlinePreview?url=${btoa(encodeURIComponent(url))}`
