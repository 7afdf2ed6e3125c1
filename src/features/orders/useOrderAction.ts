import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { OrderAction } from './rows'

/** Gives the function that runs an `OrderAction` when its button or link is tapped. */
export function useOrderAction() {
  const screen = useScreen()
  return useSubmit(async ({ run, to }: OrderAction) => (await run?.()) !== false && screen.open(to))
}
