import { shortSidesOf, sidesOf, type FieldWords } from '@/common/edits/fieldWords'
import type { Conflict } from '@/common/edits/versions'
import type { Comparison } from '@/runtime/dialog'
import { useScreen } from './useScreen'

/**
 * Asks whether the doctor's edits may replace what somebody else has put into the same fields, and shows both texts.
 */
export function useOverwriteQuestion(words: FieldWords) {
  const screen = useScreen()

  return async function mayOverwrite(conflicts: Conflict[]) {
    if (!conflicts.length) return true
    const changed = conflicts.filter(({ isContext }) => !isContext)
    const names = sidesOf(words, changed).map(({ name }) => name)
    // Changed fields come first. Unchanged ones only say what the changed ones belong to.
    const rank = ({ name }: Comparison) => (names.includes(name) ? 0 : 1)
    return screen.ask({
      content: `${names.join('、')}刚刚在别处被改过，要换成您填写的吗？`,
      compared: shortSidesOf(words, conflicts).sort((one, other) => rank(one) - rank(other)),
      confirmText: '换成我的',
      cancelText: '暂不保存',
    })
  }
}
