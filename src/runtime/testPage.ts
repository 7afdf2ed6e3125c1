import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { createPage } from './page'
import PageLayer from './PageLayer.vue'

/** For tests of code that needs a page around it: runs `setup` on an open page, on top of all others. */
export function onTestPage<Result>(setup: () => Result, draw: () => unknown = () => null) {
  let result!: Result
  const component = {
    setup() {
      result = setup()
      return draw
    },
  }
  const page = createPage({ route: '', query: {}, address: '/' }, {}, component)
  Object.assign(page, { place: 'top', visible: true })
  const layer = mount(PageLayer, {
    props: { page, top: true, uncovered: true },
    global: { plugins: [createPinia()] },
    attachTo: document.body,
  })
  return { result, page, unmount: () => layer.unmount() }
}
