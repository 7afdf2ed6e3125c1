import { expect, it } from 'vitest'
import { certificationEntry } from './certificationEntry'
import { formState, showsReviewBanner } from './certificationState'

it.each([
  [true, 'Approval', 'My', 'edit', false],
  [true, 'Wait', 'My', 'look', false],
  [true, 'Wait', 'Submit', 'revoke', true],
  [true, 'Refused', 'My', 'revoke_edit', false],
  [true, 'Refused', 'Submit', 'revoke_edit', true],
  [true, undefined, 'My', undefined, false],
  [false, undefined, 'My', 'submit', false],
  [false, 'Approval', 'My', 'edit', false],
  [false, 'Wait', 'My', 'revoke', true],
  [false, 'Refused', 'My', 'revoke_edit', true],
] as const)('audited %s, %s, from %s: state %s, banner %s', (isAudited, tempStatus, from, state, banner) => {
  expect(formState({ isAudited, tempStatus }, from)).toBe(state)
  expect(showsReviewBanner({ isAudited, tempStatus }, from)).toBe(banner)
})

it.each([
  [undefined, '/pages/user/identified'],
  [{ isAudited: false }, '/pages/user/identified'],
  [{ isAudited: true, tempStatus: 'Wait' }, '/pages/user/userInfo?from=My&source=Settings'],
  [{ tempStatus: 'Wait' }, '/pages/user/userInfo?from=Submit&source=Settings'],
  [{ tempStatus: 'Refused' }, '/pages/user/userInfo?from=Submit&source=Settings'],
  [{ tempStatus: 'Approval' }, undefined],
] as const)('the entry for %j is %s', (physician, address) => {
  expect(certificationEntry(physician, 'Settings')).toBe(address)
})
