import { webUrl } from '@/common/webAddress'
import { download, saveFile } from '@/platform/download'
import { logger } from '@/platform/logger'
import { systemInfo } from '@/platform/system'
import { openPage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'

/** Downloads a document and hands it to the system; with `inApp`, Android shows it in the app's own view. */
export async function openDocument(url: string | undefined, { name = '', inApp = false } = {}) {
  const address = webUrl(url)
  if (!address) return
  const file = await download(address.href, (percent) => msg(`正在下载 ${percent}%`, 600)).catch(
    logger.errLogger,
  )
  if (!file) return
  if (!inApp || systemInfo().platform !== 'android') {
    return saveFile(file, name || address.pathname.slice(address.pathname.lastIndexOf('/') + 1))
  }
  const store = useStore()
  URL.revokeObjectURL(store.pdfViewData.filePath)
  const filePath = URL.createObjectURL(file)
  store.SET_PDF_VIEW_DATA({ filePath, url: address.href, title: name || '文件预览' })
  await openPage(linkTo('pages/inquiry/pdf-view', { filePath }))
}
