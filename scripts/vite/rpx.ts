import type { Plugin } from 'postcss'

// Finds lengths in rpx. Strings and url(…) come first, so that they match whole and what is in them stays as it is.
const RPX = /"[^"]*"|'[^']*'|url\([^)]*\)|(\d*\.?\d+)rpx\b/g

/** `24rpx` becomes `0.24rem`; base.css makes one rem 100 of the column's 750 parts. */
export function rpxToRem(): Plugin {
  return {
    postcssPlugin: 'rpx-to-rem',
    Declaration(declaration) {
      if (!declaration.value.includes('rpx')) return
      declaration.value = declaration.value.replace(RPX, (whole, size?: string) =>
        size ? `${Number((Number(size) / 100).toFixed(5))}rem` : whole,
      )
    },
  }
}
