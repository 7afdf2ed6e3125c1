import { useScreen } from './useScreen'

/** What the fields are called, those too that are merged one by one within a loose one. */
export type FieldNames = Partial<Record<string, string>>

/** Asks whether the doctor's own edits take the place of what somebody else has put into the same fields. */
export function useOverwriteQuestion(names: FieldNames) {
  const screen = useScreen()
  const nameOf = (path: string) => {
    const [field = '', part = ''] = path.split('.')
    return names[part] ?? names[field] ?? '部分内容'
  }

  return async function mayOverwrite(conflicts: string[]) {
    if (!conflicts.length) return true
    const fields = [...new Set(conflicts.map(nameOf))].join('、')
    const content = `${fields}刚刚在别处被改过，要换成您填写的吗？`
    return screen.ask({ content, confirmText: '换成我的', cancelText: '暂不保存' })
  }
}
