import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { FormItem } from '../api'
import FormItems from './FormItems.vue'

test('answers that load anew take the place of the former ones', async () => {
  const answered = (...values: string[]) => values.map((value): FormItem => ({ type: 'Input', value }))
  const form = mount(FormItems, { props: { items: answered('37.2', '80'), readonly: true } })
  await form.setProps({ items: answered('38.5') })
  expect(form.findAll('input').map(({ element }) => element.value)).toEqual(['38.5'])
})
