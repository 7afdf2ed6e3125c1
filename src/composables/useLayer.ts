import { nextTick, onScopeDispose, type Component } from 'vue'
import { loadScript } from '@/platform/loadScript'
import { usePage } from '@/runtime/page'

type PropsOf<Layer> = Layer extends new () => { $props: infer Props } ? Props : never

let lastId = 0

/**
 * Draws a component over the page without a place in the host's template. Its script loads when it first shows:
 *
 *     const viewer = useLayer(() => import('./PictureViewer.vue'))
 *     await viewer.show(() => ({ pictures, onClose: viewer.hide }))
 *
 * The component closes with its host.
 */
export function useLayer<Drawn extends Component>(load: () => Promise<{ default: Drawn }>) {
  const { layers } = usePage()
  let id = 0

  function hide() {
    const index = layers.findIndex((layer) => layer.id === id)
    if (index >= 0) layers.splice(index, 1)
    id = 0
  }

  /**
   * Shows the component, and resolves once it is drawn. `props` is read on every draw, and so follows the state that it
   * uses.
   */
  async function show(props: () => PropsOf<Drawn>) {
    hide()
    const mine = (id = ++lastId)
    const { default: component } = await loadScript(load)
    if (id === mine) layers.push({ id, component, props: props as () => object })
    await nextTick()
  }

  onScopeDispose(hide)
  return { show, hide }
}
