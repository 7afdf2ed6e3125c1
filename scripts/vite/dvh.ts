import type { Plugin } from 'postcss'

/** Writes each length in `dvh` in `vh`, too, and before it: browsers that don't know `dvh` take that. */
export function dvhFallback(): Plugin {
  return {
    postcssPlugin: 'dvh-fallback',
    Declaration(declaration) {
      const { prop, value } = declaration
      if (!value.includes('dvh') || declaration.prev()?.toString().startsWith(`${prop}:`)) return
      declaration.cloneBefore({ value: value.replaceAll('dvh', 'vh') })
    },
  }
}
