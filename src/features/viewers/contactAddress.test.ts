import { expect, it } from 'vitest'
import type { Physician } from '@/common/user'
import { contactAddress } from './contactAddress'

const SERVICE = 'https://service.example/chat?sysnum=1'
const names = (kind: string, count: number) =>
  Array.from({ length: count }, (_, n) => `${kind}${n}`).join('；')

function sent(teams: number, more?: Physician) {
  const physicianGetSobot = {
    teamName: names('肺癌随访团队', teams),
    teamAdminUserName: names('主任', teams),
  }
  const address = contactAddress(SERVICE, { id: 'd1', physicianGetSobot, ...more })
  const fields = new URL(address).searchParams
  return { address, fields, params: JSON.parse(fields.get('params') ?? '') as Record<string, string> }
}

it('tells nothing without a doctor', () => expect(contactAddress(SERVICE)).toBe(SERVICE))

it('keeps awkward values whole, and measures before encoding', () => {
  const { address, fields, params } = sent(10, { nickName: 'A&source=9#' })
  expect(address.length).toBeGreaterThan(1000)
  expect([fields.get('uname'), fields.getAll('source')]).toEqual(['A&source=9#', ['4']])
  expect(params.所属团队).toBe(names('肺癌随访团队', 10))
})

it('drops teams and their leads in pairs until it fits', () => {
  const { address, params } = sent(60)
  const kept = params.所属团队?.split('；').length ?? 0
  expect(params.带组医生).toBe(names('主任', kept))
  expect(decodeURIComponent(address).length).toBeGreaterThan(970)
  expect(decodeURIComponent(address).length).toBeLessThanOrEqual(1000)
})

it('stops when no team is left', () => {
  expect(sent(3, { headPic: 'x'.repeat(1000) }).params).toMatchObject({ 医生id: 'd1', 所属团队: '' })
})
