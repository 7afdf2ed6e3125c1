import { expect, test } from 'vitest'
import { isDocument } from './openDocument'

test.each([
  ['复诊安排.docx', '', true],
  ['录像.3GP', '', true],
  ['报告fdp.apk', 'application/pdf', false],
  ['page.html', 'text/plain', false],
  ['胸部CT 2026.10.27', 'application/pdf', true],
  ['报告', 'application/vnd.android.package-archive', false],
  ['图', 'image/svg+xml', false],
])('%s of the type "%s" is opened: %s', (name, type, isOpened) => {
  expect(isDocument(name, type)).toBe(isOpened)
})
