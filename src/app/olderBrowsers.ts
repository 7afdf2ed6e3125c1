import '@/common/polyfills'

// index.html asks the same, and then shows that the browser is too old.
if (!CSS.supports('(aspect-ratio: 1) and selector(:focus-visible)')) throw new Error('The browser is too old')

// Vue then writes `inert` as it should be, and base.css keeps taps away. The focus is sent away here.
if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, inert: boolean) {
      this.toggleAttribute('inert', inert)
    },
  })
  addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLElement && target.closest('[inert]')) target.blur()
  })
}
