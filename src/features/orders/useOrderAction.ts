import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import type { OrderAction } from './rows'

/** Gives the function that does what a button or link says. */
export function useOrderAction() {
  const screen = useScreen()
  return useSubmit(async ({ run, to }: OrderAction) => (await run?.()) !== false && screen.open(to))
}
