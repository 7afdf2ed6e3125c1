import { merge } from '@/common/merge'
import { useScreen } from './useScreen'

/**
 * What a save sends of a record that others may have changed meanwhile: the edits, laid over the newest one. Resolves
 * with undefined if that did not come, or if the doctor would rather leave what somebody else put into the same field.
 * `names` says what the fields are called; for `loose`, see `merge`.
 */
export function useOverlay(names: Partial<Record<string, string>>, loose?: string[]) {
  const screen = useScreen()

  return async function overlay<T extends object>(
    edits: () => { before?: T; edited: T },
    load: () => Promise<T | false | undefined>,
  ) {
    const now = await load()
    if (!now) return undefined
    const { before = now, edited } = edits()
    const { value, conflicts } = merge(before, edited, now, loose)
    if (!conflicts.length) return value
    const fields = [...new Set(conflicts.map((field) => names[field] ?? '部分内容'))].join('、')
    const content = `${fields}刚刚在别处被改过，要换成您填写的吗？`
    return (await screen.ask({ content, confirmText: '换成我的', cancelText: '暂不保存' }))
      ? value
      : undefined
  }
}
