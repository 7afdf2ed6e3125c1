import { polyfill } from '@/common/polyfills'

// What the PDF reader uses besides, on the page and in its worker.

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

// The reader copies a picture that several pages share, and changes neither.
polyfill(globalThis, { structuredClone: (picture: object) => ({ ...picture }) })
