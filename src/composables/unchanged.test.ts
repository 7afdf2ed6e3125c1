import { beforeEach, expect, test } from 'vitest'
import { createApp } from 'vue'
import { createPage, PAGE } from '@/runtime/page'
import { toast } from '@/runtime/toast'
import { isUnchanged } from './unchanged'
import { useSubmit } from './useSubmit'

const SHOWN = { id: '1', name: '随访计划', isStop: false }

beforeEach(() => (toast.value = undefined))

test.each([
  ['the same', SHOWN, { isUnchanged: true }],
  ['changed in another field', { ...SHOWN, name: '新计划' }, { isUnchanged: true }],
  ['changed in what counts', { ...SHOWN, isStop: true }, { told: '该计划已有变化', loadsAnew: true }],
  ['gone', undefined, { told: '该计划已有变化', loadsAnew: true }],
  ['unreadable', false as const, { loadsAnew: true }],
])('a decision about what is %s by now', async (_state, now, expected) => {
  const page = createPage({ route: '', query: {}, address: '/' }, {})
  const decide = createApp({})
    .provide(PAGE, page)
    .runWithContext(() => useSubmit(() => isUnchanged(SHOWN, now, ({ isStop }) => isStop, '该计划已有变化')))
  const answer = await decide()
  expect({ isUnchanged: answer, told: toast.value?.text, loadsAnew: page.reloadRequests > 0 }).toEqual({
    isUnchanged: false,
    told: undefined,
    loadsAnew: false,
    ...expected,
  })
})
