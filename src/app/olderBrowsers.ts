import '@/common/polyfills'

// Stops the app in a browser that is too old. index.html has the same test, and tells the user.
if (!CSS.supports('(aspect-ratio: 1) and selector(:focus-visible)')) throw new Error('The browser is too old')

// For browsers without `inert`: this property lets Vue set the attribute, base.css blocks taps on inert parts, and the
// listener below keeps the focus out of them.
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
