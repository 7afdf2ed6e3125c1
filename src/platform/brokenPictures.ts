/** Marks the pictures that did not load: `base.css` draws the default one in place of the browser's broken sign. */
export function markBrokenPictures() {
  const mark = ({ target, type }: Event) => {
    if (target instanceof HTMLImageElement) target.toggleAttribute('data-broken', type === 'error')
  }
  for (const type of ['error', 'load']) document.addEventListener(type, mark, true)
}

/** Loads the broken pictures again, for example when the phone is back online. */
export function reloadBrokenPictures() {
  for (const picture of document.querySelectorAll<HTMLImageElement>('img[data-broken]'))
    picture.setAttribute('src', picture.getAttribute('src') ?? '')
}
