import { plainFileName } from '@/common/fileNames'
import { webUrl } from '@/common/webAddress'
import type { Screen } from '@/composables/useScreen'
import { download, openFile } from '@/platform/download'
import { logger } from '@/platform/logger'
import { NotAvailableError } from '@/platform/providers'
import { systemInfo } from '@/platform/system'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'

const ENDINGS = new Set(
  [
    'pdf doc docx xls xlsx ppt pptx wps et dps ofd rtf txt csv',
    'jpg jpeg png gif webp bmp heic tif tiff dcm',
    'mp3 m4a wav amr aac ogg mp4 m4v mov avi webm 3gp',
  ].flatMap((kind) => kind.split(' ')),
)
const TYPES = /^(image|audio|video)\/(?!svg)|^text\/plain|pdf|word|excel|powerpoint|officedocument/

/**
 * The extension of a file name, by which the phone chooses an app. It needs a letter, since a name may end in a date.
 */
const endingOf = (name: string) => /\.(\d*[a-z]\w*)$/i.exec(name)?.[1]?.toLowerCase()

/**
 * Whether a file may be opened, judged by the extension of its name, or else by its type. A file from a patient may be
 * a program.
 */
export function isDocument(name: string, type: string) {
  const ending = endingOf(name)
  return ending ? ENDINGS.has(ending) : TYPES.test(type)
}

function tell(error: unknown) {
  msg(error instanceof NotAvailableError ? error.message : '打开失败，手机上可能没有能打开此文件的应用')
  logger.errLogger(error)
}

/** Downloads a document and hands it to the phone; with `inApp`, Android shows a PDF in the app's own view. */
export async function openDocument(
  screen: Screen,
  url: string | undefined,
  { name: givenName = '', inApp = false } = {},
) {
  const address = webUrl(url)
  if (!address) return
  const name = plainFileName(givenName)
  const file = await download(address.href, (percent) => msg(`正在下载 ${percent}%`, 600)).catch(
    logger.errLogger,
  )
  if (!file) return
  const lastPart = address.pathname.slice(address.pathname.lastIndexOf('/') + 1)
  if (!isDocument(endingOf(name) ? name : lastPart, file.type)) return msg('为了安全，不能打开这种文件')
  const isPdf =
    file.type === 'application/pdf' || [name, address.pathname].some((each) => /\.pdf$/i.test(each))
  if (!inApp || !isPdf || systemInfo().platform !== 'android') {
    // If the name has no extension, one is added. Otherwise no app would open the file.
    const ending = endingOf(name) ? undefined : (endingOf(lastPart) ?? (isPdf ? 'pdf' : undefined))
    const fullName = name && ending ? `${name}.${ending}` : name || lastPart
    return screen.goOut(() => openFile(file, fullName).catch(tell))
  }
  await screen.onTop(() => {
    const store = useStore()
    URL.revokeObjectURL(store.pdfViewData.filePath)
    const filePath = URL.createObjectURL(file)
    store.SET_PDF_VIEW_DATA({ filePath, url: address.href, title: name || '文件预览' })
    return screen.open(linkTo('pages/inquiry/pdf-view', { filePath }))
  })
}
