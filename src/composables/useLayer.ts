import { getCurrentInstance, h, onScopeDispose, render, type Component } from 'vue'
import { loadScript } from '@/platform/loadScript'

type PropsOf<Layer> = Layer extends new () => { $props: infer Props } ? Props : never

/**
 * Draws a lazily loaded component over the current page for as long as it is needed, so that the host
 * has nothing to place in its template. The layer is covered with its page and goes with its host.
 */
export function useLayer<Layer extends Component>(load: () => Promise<{ default: Layer }>) {
  const host = getCurrentInstance()
  let container: HTMLElement | undefined

  function hide() {
    if (!container) return
    render(null, container)
    container.remove()
    container = undefined
  }

  /** `props` is read on every draw, so the layer follows the state it reads. */
  async function show(props: () => PropsOf<Layer>) {
    hide()
    const mine = (container = document.createElement('div'))
    const { default: layer } = await loadScript(load)
    if (container !== mine) return
    const anchor = host?.subTree.el as Node | null | undefined
    const page = anchor?.parentElement?.closest('[data-route]') ?? document.body
    page.append(mine)
    const root = h(() => h(layer as Component, props() as object))
    // The layer injects what its host would, such as the page whose back key it answers.
    if (host) root.appContext = { ...host.appContext, provides: Reflect.get(host, 'provides') }
    render(root, mine)
  }

  onScopeDispose(hide)
  return { show, hide }
}
