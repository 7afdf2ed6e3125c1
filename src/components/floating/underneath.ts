const GRAPHICS = 'img, svg, canvas, video, input, textarea, iframe'
/**
 * The distance between the points of the screen that are tested for content, in px. No text is smaller, so none is
 * missed.
 */
const STEP = 10

const overlap = (a: DOMRect, b: DOMRect) =>
  a.left < b.right && a.right > b.left && a.top < b.bottom && a.bottom > b.top

function showsSomething(element: Element, box: DOMRect) {
  if (element.matches(GRAPHICS)) return true
  return [...element.childNodes].some((node) => {
    if (node.nodeType !== Node.TEXT_NODE || !node.textContent?.trim()) return false
    const range = document.createRange()
    range.selectNode(node)
    return [...range.getClientRects()].some((rect) => overlap(rect, box))
  })
}

/** Whether the content has a text or a picture in this part of the screen, where a floating button is to lie. */
export function liesOverSomething(content: Element, box: DOMRect) {
  const seen = new Set<Element>()
  for (let x = box.left; x < box.right + STEP; x += STEP)
    for (let y = box.top; y < box.bottom + STEP; y += STEP)
      for (const element of document.elementsFromPoint(Math.min(x, box.right), Math.min(y, box.bottom)))
        if (content.contains(element) && !element.closest('.floating-area')) seen.add(element)
  return [...seen].some((element) => showsSomething(element, box))
}
