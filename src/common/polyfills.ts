/** Adds the functions that a browser lacks. */
export function polyfill(target: object, functions: Record<string, unknown>) {
  for (const [name, value] of Object.entries(functions)) {
    if (!(name in target)) Object.defineProperty(target, name, { value, configurable: true, writable: true })
  }
}

type Items = unknown[]

// The functions that `lib` in tsconfig.json allows and Chromium 92 lacks.
polyfill(Object, {
  hasOwn: (object: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(object, key),
})
polyfill(Array.prototype, {
  at(this: Items, index: number) {
    return this[index < 0 ? this.length + index : index]
  },
  findLast(this: Items, test: (item: unknown, index: number, all: Items) => unknown) {
    return this[this.findLastIndex(test)]
  },
  findLastIndex(this: Items, test: (item: unknown, index: number, all: Items) => unknown) {
    let index = this.length - 1
    while (index >= 0 && !test(this[index], index, this)) index--
    return index
  },
  toReversed(this: Items) {
    return this.slice().reverse()
  },
  toSorted(this: Items, compare?: (one: unknown, other: unknown) => number) {
    return this.slice().sort(compare)
  },
  toSpliced(this: Items, ...change: [number, number, ...Items]) {
    const copy = this.slice()
    copy.splice(...change)
    return copy
  },
  with(this: Items, index: number, item: unknown) {
    return this.toSpliced(index, 1, item)
  },
})
