import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { openPage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import type { Patient, TeamPatient } from '../api'
import MultipleCell from './MultipleCell.vue'
import PatientItem from './PatientItem.vue'

vi.mock('@/runtime/navigation')
vi.mock('@/runtime/toast')
setActivePinia(createPinia())

const row = (patient: Partial<Patient> = {}): TeamPatient => ({
  id: 'row',
  patientId: 'p',
  status: 'UnBind',
  patientTag: [{ id: 't', name: '研究', type: 'SysProj' }],
  patient: { id: 'p', name: '欧阳半夏', filingStatusDesc: '未上传', ...patient },
})

beforeEach(() => void vi.clearAllMocks())

test.each([
  [PatientItem, { sex: 'Man', age: 0 }, '欧阳半夏男｜0岁'],
  [PatientItem, {}, '欧阳半夏'],
  [MultipleCell, { sex: 'Woman', age: 58 }, '欧阳半夏58岁未知'],
  [MultipleCell, { cityName: '巴音郭楞蒙古自治州' }, '欧阳半夏巴音郭楞蒙...'],
] as const)('name line %#', (widget, patient, text) => {
  const item = mount(widget as typeof PatientItem, { props: { item: row(patient) } })
  expect(item.get('.who').text().replace(/\s/g, '')).toBe(text)
})

test('a patient can only be unticked once the selection is full', async () => {
  const item = mount(PatientItem, { props: { item: row(), isCheck: true, navigateTo: '/pages/x' } })
  await item.get('[role=checkbox]').trigger('click')
  expect(item.emitted('click')).toEqual([['p']])
  expect(openPage).toHaveBeenCalledWith('/pages/x')

  await item.setProps({ isMaxLength: true })
  await item.get('.body').trigger('click')
  await item.get('.body').trigger('click')
  expect(item.emitted('update:modelValue')).toEqual([[true], [false]])
  expect(msg).toHaveBeenCalledExactlyOnceWith('最多选择200个')
})

test('the marks and buttons inside a row are no taps on it', async () => {
  const [onClick, onCallPatient, onRemove] = [vi.fn(), vi.fn(), vi.fn()]
  const attrs = { call: true, iconRight: true, onClick, onCallPatient, onRemove }
  const cell = mount(MultipleCell, { props: { item: row() }, attrs })
  for (const button of cell.findAll('button:not(.who)')) await button.trigger('click')
  expect([onClick, onCallPatient, onRemove].map((listener) => listener.mock.calls.length)).toEqual([0, 1, 1])
  expect(cell.findAll('[role=tooltip]').map((tip) => tip.text())).toEqual(['没上传图片', '项目标签'])
  expect(msg).toHaveBeenCalledWith('患者已绑定其他医生')
})

test('a dead patient cannot be called, and a display-only row takes no tap', async () => {
  const item = mount(PatientItem, { props: { item: row({ isDeath: true }), call: true, displayOnly: true } })
  await item.get('.contact').trigger('click')
  await item.get('.body').trigger('click')
  expect(item.emitted('callPatient')).toBeUndefined()
  expect(item.emitted('click')).toBeUndefined()
})
