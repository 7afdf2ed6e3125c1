import { provider, requireProvider } from './providers'
import { isShell } from './system'

export interface FileOpener {
  /** Shows the file in an app of the phone's, or saves it. Rejects when neither is possible. */
  open(file: Blob, name: string): Promise<void>
}

declare module '@/platform/providers' {
  interface Providers {
    files: FileOpener
  }
}

const TIMEOUT_MS = 60_000

/** Fetches a file, reporting whole percents. Rejects on any status but 200, and after 60 s in which nothing has come. */
export function download(url: string, onProgress?: (percent: number) => void): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const transfer = new XMLHttpRequest()
    const fail = () => reject(new Error(`download failed with status ${transfer.status}`))
    const giveUp = () => transfer.abort()
    let timer = setTimeout(giveUp, TIMEOUT_MS)
    transfer.open('GET', url)
    transfer.responseType = 'blob'
    transfer.onprogress = ({ lengthComputable, loaded, total }) => {
      clearTimeout(timer)
      timer = setTimeout(giveUp, TIMEOUT_MS)
      if (lengthComputable) onProgress?.(Math.floor((loaded / total) * 100))
    }
    transfer.onload = () => (transfer.status === 200 ? resolve(transfer.response as Blob) : fail())
    transfer.onerror = transfer.onabort = fail
    transfer.onloadend = () => clearTimeout(timer)
    transfer.send()
  })
}

/** Hands a file to the browser's downloads. */
export function saveFile(file: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // Keeps the file's address valid for a while, since the browser reads it after this call has returned.
  setTimeout(() => URL.revokeObjectURL(link.href), TIMEOUT_MS)
}

/** Hands a file to the phone, or to the downloads in a browser. Rejects when that is refused. */
export async function openFile(file: Blob, name: string): Promise<void> {
  // In a shell only a provider can open the file, since the web view ignores download links.
  const files = isShell ? requireProvider('files') : provider('files')
  // The file's name may come from somebody else, and must not lead into another folder.
  if (files) return files.open(file, name.replace(/[/\\]/g, '_'))
  saveFile(file, name)
}

/** @public Hands the content of a Base64 data address to the downloads. */
export function downloadFileByBase64(dataAddress: string, name: string) {
  const [, type = '', base64 = ''] = /^data:(.*?);base64,(.*)$/s.exec(dataAddress) ?? []
  saveFile(new Blob([Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0))], { type }), name)
}
