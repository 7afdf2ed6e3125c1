import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { createPage } from './page'
import PageLayer from './PageLayer.vue'

/** For tests of what draws layers over its page: runs `setup` on an open page. */
export function onTestPage<Result>(setup: () => Result, draw: () => unknown = () => null) {
  let result!: Result
  const component = {
    setup() {
      result = setup()
      return draw
    },
  }
  const page = createPage({ route: '', query: {}, address: '/' }, {}, component)
  const layer = mount(PageLayer, {
    props: { page, top: true, uncovered: true },
    global: { plugins: [createPinia()] },
    attachTo: document.body,
  })
  return { result, unmount: () => layer.unmount() }
}
