import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { toast } from '@/runtime/toast'
import { useSubmit } from './useSubmit'

test('during a save the same tap is dropped, and one for another row is told to wait', () => {
  const sent: string[] = []
  mount({
    render: () => undefined,
    setup() {
      const save = useSubmit((row: string) => {
        sent.push(row)
        return new Promise(() => {})
      })
      void save('a')
      void save('a')
      expect(toast.value).toBeUndefined()
      void save('b')
    },
  })
  expect(toast.value?.text).toBe('正在处理，请稍候再试')
  expect(sent).toEqual(['a'])
})
