import { settings } from '@/platform/settings'

/**
 * The address at which the preview service shows a document. The service takes the document's address as Base64 of the
 * percent-encoded text, which keeps Chinese names intact.
 */
export const previewAddress = (url: string) =>
  `${settings.documentPreview}/onlinePreview?url=${btoa(encodeURIComponent(url))}`
