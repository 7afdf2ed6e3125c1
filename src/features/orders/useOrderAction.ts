import { useScreen } from '@/composables/useScreen'
import type { OrderAction } from './rows'

/** Gives the function that does what a button or link says. */
export function useOrderAction() {
  const screen = useScreen()
  return async ({ run, to }: OrderAction) => (await run?.()) !== false && screen.open(to)
}
