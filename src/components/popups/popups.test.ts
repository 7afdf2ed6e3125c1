import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { logger } from '@/platform/logger'
import { createPage, PAGE } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import SheetButtons from '../buttons/SheetButtons.vue'
import CountedField from '../fields/CountedField.vue'
import BubbAbove from '../unused/BubbAbove.vue'
import BottomSheet from './BottomSheet.vue'
import Bubb from './Bubb.vue'
import DayPicker from './DayPicker.vue'
import DropFilter from './DropFilter.vue'
import QmMessagePop from './QmMessagePop.vue'
import QmPopup from './QmPopup.vue'
import QmPopupBottom from './QmPopupBottom.vue'
import QmPopupCenter from './QmPopupCenter.vue'
import QmPopupMultiple from './QmPopupMultiple.vue'
import QmPopupTip from './QmPopupTip.vue'
import RqSelect from './RqSelect.vue'
import VelTimeRange from './VelTimeRange.vue'

vi.mock('@/runtime/toast', () => ({ msg: vi.fn() }))
enableAutoUnmount(afterEach)

async function tap(widget: Pick<VueWrapper, 'findAll'>, ...texts: string[]) {
  for (const text of texts) {
    const button = widget.findAll('button').find((candidate) => candidate.text() === text)
    if (!button) throw new Error(`no button "${text}"`)
    await button.trigger('click')
  }
  await flushPromises()
}

const weekdays = [
  { name: '周一', val: 0 },
  { name: '周五', val: 4 },
]
const repeats = [
  { name: '每天', val: 1 },
  { name: '自定义', val: 0, child: weekdays },
]

test('the bottom picker insists on a choice and on weekdays, and reports them in order', async () => {
  const picker = mount(QmPopupBottom, { props: { modelValue: true, list: repeats } })
  await tap(picker, '完成')
  expect(msg).toHaveBeenLastCalledWith('请选择')
  await tap(picker, '自定义', '周一', '每天', '自定义', '完成')
  expect(msg).toHaveBeenLastCalledWith('请选择补充项')
  await tap(picker, '周五', '周一', '完成')
  expect(picker.emitted('submit')).toMatchObject([[{ val: 0, childVal: [0, 4], childItem: weekdays }]])
})

test.each([
  [false, ['不开通']],
  [0, []],
  [null, []],
])('the bottom picker preselects %s strictly', (defValue, chosen) => {
  const picker = mount(QmPopupBottom, {
    props: { modelValue: true, list: [{ name: '不开通', val: false }], defValue },
  })
  expect(picker.findAll('[aria-checked=true]').map((row) => row.text())).toEqual(chosen)
})

test('a multiple choice may be empty', async () => {
  const picker = mount(QmPopupMultiple, { props: { modelValue: true, list: weekdays, defValue: [4] } })
  await tap(picker, '周五', '完成')
  expect(picker.emitted('submit')).toEqual([[{ val: [], item: [] }]])
})

test('a sheet with a text that is too long can be cancelled, but neither its button nor its form goes on', async () => {
  const [confirm, submit, cancel] = [vi.fn(), vi.fn(), vi.fn()]
  const shown = (modelValue: string) => ({
    default: () => h('form', { onSubmit: submit }, h(CountedField, { label: '备注', limit: 2, modelValue })),
    footer: () => h(SheetButtons, { onConfirm: confirm, onCancel: cancel }),
  })
  const sheet = mount(BottomSheet, { props: { modelValue: true }, slots: shown('停药吗') })
  await sheet.get('form').trigger('submit')
  await tap(sheet, '完成', '取消')
  expect(msg).toHaveBeenLastCalledWith('备注超出1个字，请先精简')
  expect([confirm, submit, cancel].map(({ mock }) => mock.calls.length)).toEqual([0, 0, 1])

  const fitting = mount(BottomSheet, { props: { modelValue: true }, slots: shown('停药') })
  await fitting.get('form').trigger('submit')
  await tap(fitting, '完成')
  expect([confirm, submit].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})

test('a dialog takes the focus, gives way to the back key and returns the focus', async () => {
  const opener = document.body.appendChild(document.createElement('button'))
  opener.focus()
  const page = createPage({ route: '', query: {}, address: '/' }, {})
  const dialog = mount(QmMessagePop, {
    props: { modelValue: true, title: '删除？' },
    attachTo: document.body,
    global: { provide: { [PAGE]: page } },
  })
  await flushPromises()
  expect(dialog.get('[role=dialog]').element.contains(document.activeElement)).toBe(true)

  expect(page.backHolders[0]?.()).toBe(true)
  expect(dialog.emitted('update:modelValue')).toEqual([[false]])
  await dialog.setProps({ modelValue: false })
  expect(document.activeElement).toBe(opener)
  expect(page.backHolders).toEqual([])
})

test('a double tap confirms once', async () => {
  const dialog = mount(QmMessagePop, { props: { modelValue: true, content: '删除？' } })
  const confirm = dialog.get('button.active')
  await confirm.trigger('click')
  await confirm.trigger('click')
  expect(dialog.emitted('confirm')).toHaveLength(1)
})

test('every answer of the centred popup is tracked, and leaves it open', async () => {
  const track = vi.spyOn(logger, 'track')
  const btns = [{ name: '否', value: false }, { name: '是', value: true }, { name: '再想想' }]
  const popup = mount(QmPopupCenter, {
    props: { modelValue: true, btns },
    global: { plugins: [createPinia()] },
  })
  await tap(popup, '否', '是', '再想想')
  expect(track.mock.calls.map(([, record]) => record)).toMatchObject([{ type: 1 }, { type: 2 }, { type: 0 }])
  expect(popup.emitted('update:modelValue')).toBeUndefined()
})

test('a menu reports the entry and closes', async () => {
  const menu = mount(QmPopup, { props: { list: [{ label: '编辑' }] }, slots: { default: '更多' } })
  await tap(menu, '更多', '编辑')
  expect(menu.emitted('select')).toEqual([[{ label: '编辑' }, 0]])
  expect(menu.find('[role=menu]').exists()).toBe(false)
})

test('bubbles show their text, and a closing layer swallows its tap', async () => {
  const onClick = vi.fn()
  const bubble = mount(Bubb, { props: { modelValue: true, content: '拍摄须知' }, attrs: { onClick } })
  await bubble.get('.anchored-layer').trigger('click')
  expect(bubble.emitted('update:modelValue')).toEqual([[false]])
  expect(onClick).not.toHaveBeenCalled()

  const tip = mount(QmPopupTip, { props: { text: '等待的时间' } })
  await tap(tip, '')
  expect(tip.text()).toBe('等待的时间')
  expect(mount(BubbAbove, { props: { show: true, content: '项目标签' } }).text()).toBe('项目标签')
})

test.each([
  [undefined, '全部'],
  [3, '肺癌'],
])('the drop filter marks the entry with the id %s', (itemId, name) => {
  const dataList = [{ name: '全部' }, { id: '3', name: '肺癌' }]
  const filter = mount(DropFilter, { props: { modelValue: true, dataList, itemId } })
  expect(filter.findAll('[aria-selected=true]').map((row) => row.text())).toEqual([name])
})

test('the select searches by its button and when cleared', async () => {
  const select = mount(RqSelect, { props: { modelValue: true, title: '选择药品', showSearch: true } })
  await select.get('input').setValue('顺铂')
  await tap(select, '搜索')
  await select.get('[aria-label=清除]').trigger('click')
  expect(select.emitted('search')).toEqual([['顺铂'], ['']])
})

test.each([
  [{ value: '2024-02-29 08:00:00' }, '2024-02-29'],
  [{ value: '2024-02-29', max: '2023-05-06' }, '2023-05-06'],
  [{ value: '2024-02', precision: 'month' }, '2024-02'],
] as const)('the day picker starts from %o', async (props, day) => {
  const picker = mount(DayPicker, { props: { modelValue: true, ...props } })
  await tap(picker, '完成')
  expect(picker.emitted('confirm')).toEqual([[day]])
})

test('hours that end before they start are refused', async () => {
  const picker = mount(VelTimeRange, { props: { modelValue: true, time: [18, 30, 0, 18, 15] } })
  await tap(picker, '完成')
  expect(msg).toHaveBeenLastCalledWith('开始时间大于结束时间')
  expect(picker.emitted('confirm')).toBeUndefined()
})
