import { useCurrentElement, useScroll } from '@vueuse/core'

/** For a component whose root is `AppPage`: how far it is scrolled, in pixels. Setting it scrolls. */
export function usePageScroll() {
  const page = useCurrentElement<HTMLElement>()
  return useScroll(() => page.value?.querySelector('main')).y
}
