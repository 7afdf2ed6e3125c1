import { expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { loadAvailableRecords } from './loadAvailableRecords'

vi.mock('@/common/server/httpClient')

test('many lab results do not crowd out the first diagnosis', async () => {
  const stored = [...Array.from({ length: 450 }, () => 'Inspect'), 'Diagnose']
  vi.mocked(request).mockImplementation(async (_path, body) => {
    const { size = 0, query } = body as { size?: number; query?: { patientMedicalTypeList: string[] } }
    const found = stored.filter((kind) => query?.patientMedicalTypeList.includes(kind)).slice(0, size)
    const list = found.map((patientMedicalType, at) => ({ id: `${at}`, patientMedicalType }))
    return { success: true, list } as never
  })
  const offer = await loadAvailableRecords('p', ['Diagnose', 'Inspect'])
  expect(offer?.records.map((record) => record.patientMedicalType)).toContain('Diagnose')
})
