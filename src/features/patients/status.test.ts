import { expect, test } from 'vitest'
import { inactiveReason } from './status'

test.each([
  ['in the care of the team', { status: 'Bind' }, undefined],
  ['waiting for the team', { status: 'Init' }, undefined],
  ['known from an inquiry only', {}, undefined],
  ['with another team', { status: 'Transfer' }, '已离开团队'],
  ['with another doctor', { status: 'UnBind' }, '已离开团队'],
  ['dead', { status: 'Bind', isDeath: true }, '已去世'],
  ['dead since the move', { status: 'Transfer', isDeath: true }, '已去世'],
  ['dead, in a row of a list', { status: 'Bind', patient: { isDeath: true } }, '已去世'],
] as const)('a patient who is %s', (_, patient, reason) => {
  expect(inactiveReason(patient)).toBe(reason)
})
