import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import DoctorChoice from './DoctorChoice.vue'

test('a locked card still takes taps, and a sparse record leaves no gaps', async () => {
  const card = mount(DoctorChoice, {
    props: { doctor: { name: '<b>陈景行</b>' }, checked: true, locked: true },
  })
  await card.trigger('click')
  expect(card.emitted('click')).toHaveLength(1)
  expect(card.text()).toBe('<b>陈景行</b>')
  expect(card.attributes('aria-checked')).toBe('true')
})
