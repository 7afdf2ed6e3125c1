import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { parseAddress } from '@/runtime/address'
import { openPage } from '@/runtime/navigation'
import type { TransferRequest, TransferStatus } from '../api'
import TransferInfo from '../unused/TransferInfo.vue'
import { patientLink } from './patientLink'

vi.mock('@/runtime/navigation')

const transfer: TransferRequest = {
  id: 't',
  transferType: 'TEAM',
  fromTeamId: 'from',
  toTeamId: 'to',
  synchroConfigs: ['Remark', 'ImRecord'],
}

test.each<[TransferStatus, boolean, object, string[]]>([
  ['Submit', false, { teamId: 'from' }, ['filter', 'showTransferButton']],
  ['Audited', true, { teamId: 'to' }, ['filter']],
  [
    'Rejected',
    true,
    { teamId: 'from', filter: 'transApply', showTag: 'false' },
    ['showRemark', 'showTransferButton'],
  ],
  ['Submit', true, { showTransferButton: 'true', showRemark: 'true', synchroConfigs: 'Remark,ImRecord' }, []],
])('a %s patient opens, for the receiver (%s), with %o', (status, isReceiver, expected, absent) => {
  const entry = { id: 'e', patientId: 'p', status, synchroConfigs: transfer.synchroConfigs }
  const { query } = parseAddress(patientLink(transfer, entry, isReceiver))
  expect(query).toMatchObject({ patientId: 'p', toTeamId: 'to', ...expected })
  for (const name of absent) expect(query).not.toHaveProperty(name)
})

test('the head card names the patient and leads to the profile', async () => {
  const patient = { id: 'p', name: '林半夏', age: 58, filingStatusDesc: '已建档' } as const
  const card = mount(TransferInfo, {
    props: { patientId: 'p', data: { teamPatient: { id: 'r', patientId: 'p', patient } } },
  })
  expect(card.text()).toMatch(/林半夏58岁.*已建档.*更多资料/s)
  await card.get('.app-button').trigger('click')
  expect(openPage).toHaveBeenCalledWith('/pages/patient/info?id=p')
})
