import { expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { certifiedDoctorsAndNurses } from './useDoctorSearch'

vi.mock('@/common/server/httpClient')

test.each([
  ['Nurse', true],
  ['Doctor', false],
])('a server that refuses to list the role %s: success is %s', async (refused, success) => {
  vi.mocked(request).mockImplementation(async (_, body) => {
    const role = JSON.stringify(body).includes('Nurse') ? 'Nurse' : 'Doctor'
    return (role === refused ? { success: false } : { success: true, list: [{ role }] }) as never
  })
  const found = await certifiedDoctorsAndNurses({})('林', { page: 1, size: 10 })
  expect(found.success).toBe(success)
  expect(found.list).toHaveLength(1)
})
