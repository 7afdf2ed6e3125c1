import { useCurrentElement, useScroll } from '@vueuse/core'

/** How far a page is scrolled, in pixels. Setting it scrolls the page. For a component whose root is `AppPage`. */
export function usePageScroll() {
  const page = useCurrentElement<HTMLElement>()
  return useScroll(() => page.value?.querySelector('main')).y
}
