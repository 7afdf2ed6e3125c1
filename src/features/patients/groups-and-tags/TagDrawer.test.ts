import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import TagDrawer from './TagDrawer.vue'

const drawerOf = (names: string[]) =>
  mount(TagDrawer, {
    props: { projectList: [], tags: names.map((name) => ({ id: name, name })), checkboxTagIds: [] },
  })

afterEach(() => vi.useRealTimers())

test('searches after a pause, at once when emptied, and lights single characters', async () => {
  vi.useFakeTimers()
  const drawer = drawerOf(['<b>EGFR突变'])
  await drawer.get('input').setValue('e 变')
  expect(drawer.findAll('mark').map((mark) => mark.text())).toEqual(['E', '变'])
  expect(drawer.emitted('search')).toBeUndefined()
  vi.advanceTimersByTime(500)
  await drawer.get('input').setValue('')
  expect(drawer.emitted('search')).toEqual([['e 变'], ['']])
})

test('tells a team without tags from a search without hits, also when the tags come late', async () => {
  const drawer = drawerOf([])
  expect(drawer.text()).toContain('暂无标签')
  expect(drawer.find('input').exists()).toBe(false)
  await drawer.setProps({ tags: [{ id: '1', name: '高血压' }] })
  await drawer.setProps({ tags: [] })
  expect(drawer.text()).toContain('未搜索到相关标签')
  expect(drawer.find('input').exists()).toBe(true)
})
