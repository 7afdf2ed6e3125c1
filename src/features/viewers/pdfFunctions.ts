import { fill } from '@/common/newerFunctions'

// What the PDF reader uses besides, on the page and in its worker.

fill(Promise, {
  withResolvers() {
    let resolve, reject
    const promise = new Promise((...settle) => ([resolve, reject] = settle))
    return { promise, resolve, reject }
  },
})

fill(ArrayBuffer.prototype, {
  transferToFixedLength(this: ArrayBuffer, length: number) {
    return this.slice(0, length)
  },
})

// The reader copies a picture that several pages share, and changes neither.
fill(globalThis, { structuredClone: (picture: object) => ({ ...picture }) })
