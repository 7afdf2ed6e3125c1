import { polyfill } from '@/common/polyfills'

// Polyfills that only the PDF reader needs, on the page and in its worker.

polyfill(Promise, {
  withResolvers() {
    let resolve, reject
    const promise = new Promise((...settle) => ([resolve, reject] = settle))
    return { promise, resolve, reject }
  },
})

polyfill(ArrayBuffer.prototype, {
  transferToFixedLength(this: ArrayBuffer, length: number) {
    return this.slice(0, length)
  },
})

// Makes a shallow copy only. This is enough: the PDF reader only copies pictures that several pages share, and does not
// change them.
polyfill(globalThis, { structuredClone: (picture: object) => ({ ...picture }) })
