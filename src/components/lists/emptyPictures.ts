const urls = import.meta.glob<string>('../../static/empty/*.svg', {
  query: '?no-inline',
  import: 'default',
  eager: true,
})

/** The address of `static/empty/<name>.svg`, or of the general picture for an unknown name. */
export const emptyPicture = (name: string) =>
  urls[`../../static/empty/${name}.svg`] ?? urls['../../static/empty/global.svg']
