/** The meaning of a colour. Each has a `--color-<tone>` and a `--color-<tone>-soft` token, but for `neutral`. */
export type Tone = 'primary' | 'success' | 'warning' | 'danger' | 'purple' | 'neutral'

export const toneColors = (tone: Tone) =>
  tone === 'neutral'
    ? { strong: 'var(--color-text-secondary)', soft: 'var(--color-fill)' }
    : { strong: `var(--color-${tone})`, soft: `var(--color-${tone}-soft)` }

/** Dark ink on a tint of a colour (#rrggbb) that is too pale to carry white text. */
export const tinted = (color: string) => ({ color: 'var(--color-text)', background: `${color}66` })
