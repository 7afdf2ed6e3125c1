import { mount } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { h, ref, type Component } from 'vue'
import AppAvatar from '../AppAvatar.vue'
import CountBadge from '../CountBadge.vue'
import QmTabs from '../page/QmTabs.vue'
import Pagination from '../unused/Pagination.vue'
import NumberInput from './NumberInput.vue'
import QmCheckbox from './QmCheckbox.vue'
import QmRadio from './QmRadio.vue'
import QmRadioGroup from './QmRadioGroup.vue'
import SearchBox from './SearchBox.vue'
import WSwitch from './WSwitch.vue'

test.each([
  [1, 5, '共5条数据'],
  [2, 20, '共20条数据'],
  [1, 20, '正在加载中'],
  [1, 0, ''],
])('the counting footer on page %i of %i rows', (page, total, text) => {
  expect(mount(Pagination, { props: { data: { page, size: 10, total } } }).text()).toBe(text)
})

test.each([
  [0, ''],
  [99, '99'],
  [100, '99+'],
])('a badge of %i', (count, text) => {
  expect(mount(CountBadge, { props: { count } }).text()).toBe(text)
})

test('a switch stays where it is when its parent refuses the tap', async () => {
  const refuse = vi.fn()
  const toggle = mount(WSwitch, {
    props: { label: '暂停', modelValue: false, 'onUpdate:modelValue': refuse },
  })
  await toggle.trigger('click')
  expect(refuse).toHaveBeenCalledWith(true)
  expect(toggle.text()).toBe('关')
})

test('a check box reports its state with its name', async () => {
  const box = mount(QmCheckbox, { props: { name: 'a' } })
  await box.trigger('click')
  expect(box.emitted('change')).toEqual([[{ value: true, name: 'a' }]])
})

test('radios and tabs report a tap on the one already chosen', async () => {
  const group = mount(QmRadioGroup, {
    props: { modelValue: 0 },
    slots: { default: () => h(QmRadio, { name: 0 }) },
  })
  await group.get('[aria-checked=true]').trigger('click')
  expect(group.emitted('change')).toEqual([[0]])

  const tabs = mount(QmTabs, { props: { modelValue: 1, list: [{ name: '全部' }, { name: '待办' }] } })
  await tabs.get('[aria-selected=true]').trigger('click')
  expect(tabs.emitted('change')).toEqual([[1]])
})

test('the search box searches once after typing, and not after it is gone', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const onSearch = vi.fn()
  const box = mount(SearchBox, { props: { debounce: 800, onSearch } })
  await box.get('input').setValue('肺')
  await box.get('input').setValue('肺癌')
  vi.advanceTimersByTime(800)
  await box.get('input').setValue('胃')
  box.unmount()
  vi.advanceTimersByTime(800)
  expect(onSearch.mock.calls).toEqual([['肺癌']])
})

test('a number field keeps what is typed until it is left, unless its parent refuses it', async () => {
  const number = ref<string>()
  const onType = (typed: string) => Number(typed) <= 2000 && (number.value = typed)
  const field = mount(() =>
    h(NumberInput as Component, { field: { label: '价格', decimals: 2 }, value: number.value, onType }),
  ).get('input')
  await field.setValue('1,200.50')
  expect([field.element.value, number.value]).toEqual(['1,200.50', '1200.5'])
  await field.trigger('blur')
  expect(field.element.value).toBe('1200.5')
  await field.trigger('focus')
  expect([field.element.selectionStart, field.element.selectionEnd]).toEqual([0, 6])
  await field.setValue('5000')
  expect(field.element.value).toBe('1200.5')
})

test('a face that cannot be loaded gives way to the fallback, until there is another', async () => {
  const face = mount(AppAvatar, { props: { src: '/broken.png', fallback: '/default.png' } })
  await face.trigger('error')
  expect(face.attributes('src')).toBe('/default.png')
  await face.setProps({ src: '/new.png' })
  expect(face.attributes('src')).toBe('/new.png')
})
