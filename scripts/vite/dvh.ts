import type { Plugin } from 'postcss'

/** Browsers that don't know `dvh` take the same length in `vh`, which the build writes before it. */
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
