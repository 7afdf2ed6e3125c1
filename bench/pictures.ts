import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { labPhoto } from '../e2e/support/files'
import { PATIENT } from '../sandbox/seed/patients'

const PAGES = 60
const LINE = { offline: false, latency: 50, downloadThroughput: 2_000_000, uploadThroughput: 2_000_000 }

/**
 * The time to upload sixty photos of 3 MB into a patient's file, at 16 Mbit/s. JPEGs are made smaller first; with the
 * extension `png`, the app uploads them at full size.
 */
export async function paperRecord(page: Page, extension: 'jpg' | 'png') {
  const folder = await mkdtemp(join(tmpdir(), 'photos-'))
  const file = join(folder, `photo.${extension}`)
  await writeFile(file, (await labPhoto(page)).buffer)
  await page.evaluate(
    (patientId) => void (location.hash = `/pages/dataManage/uploadMedical?patientId=${patientId}`),
    PATIENT.newcomer,
  )
  const devtools = await page.context().newCDPSession(page)
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: '点击拍照上传病历' }).click(),
  ])
  const started = Date.now()
  await chooser.setFiles(Array<string>(PAGES).fill(file))
  await page.getByRole('button', { name: '继续上传' }).waitFor()
  // Slows the network down only now. Otherwise the browser would also read the chosen files at that speed.
  await devtools.send('Network.emulateNetworkConditions', LINE)
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByText('上传成功').waitFor({ timeout: 600_000 })
  const ms = Date.now() - started
  await rm(folder, { recursive: true })
  return ms
}
