import { webUrl } from '@/common/webAddress'
import type { Screen } from '@/composables/useScreen'
import { download, openFile } from '@/platform/download'
import { logger } from '@/platform/logger'
import { NotAvailableError } from '@/platform/providers'
import { systemInfo } from '@/platform/system'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'

function tell(error: unknown) {
  if (error instanceof NotAvailableError) msg(error.message)
  logger.errLogger(error)
}

/** Downloads a document and hands it to the phone; with `inApp`, Android shows a PDF in the app's own view. */
export async function openDocument(
  screen: Screen,
  url: string | undefined,
  { name = '', inApp = false } = {},
) {
  const address = webUrl(url)
  if (!address) return
  const file = await download(address.href, (percent) => msg(`正在下载 ${percent}%`, 600)).catch(
    logger.errLogger,
  )
  if (!file) return
  const isPdf =
    file.type === 'application/pdf' || [name, address.pathname].some((each) => /\.pdf$/i.test(each))
  if (!inApp || !isPdf || systemInfo().platform !== 'android') {
    const fileName = name || address.pathname.slice(address.pathname.lastIndexOf('/') + 1)
    return screen.onTop(() => openFile(file, fileName).catch(tell))
  }
  await screen.onTop(() => {
    const store = useStore()
    URL.revokeObjectURL(store.pdfViewData.filePath)
    const filePath = URL.createObjectURL(file)
    store.SET_PDF_VIEW_DATA({ filePath, url: address.href, title: name || '文件预览' })
    return screen.open(linkTo('pages/inquiry/pdf-view', { filePath }))
  })
}
