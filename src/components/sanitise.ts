import DOMPurify from 'dompurify'
import { isOnHosts, ownHosts } from '@/common/webAddress'
import { settings } from '@/platform/settings'

const RULES = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog', 'map', 'area'],
  FORBID_ATTR: ['id', 'name', 'target', 'popover', 'autoplay'],
}

// Keeps the address of a picture that was chosen on this phone for a text, and is not uploaded yet.
DOMPurify.addHook('uponSanitizeAttribute', ({ tagName }, attribute) => {
  if (tagName === 'IMG' && attribute.attrName === 'src' && attribute.attrValue.startsWith('blob:'))
    attribute.forceKeepAttr = true
})

/**
 * Makes markup from the server or a person safe. Formatting, pictures and links stay; scripts, forms and style sheets
 * go.
 */
export const sanitise = (markup: string): string => DOMPurify.sanitize(markup, RULES)

const isOurs = (address: string) =>
  address.startsWith('data:') || isOnHosts(address, [...ownHosts(), ...settings.objectStoreHosts])

const guarded = DOMPurify(window)
guarded.addHook('uponSanitizeAttribute', (_element, attribute) => {
  const { attrName, attrValue } = attribute
  if (['src', 'poster', 'background'].includes(attrName)) attribute.keepAttr = isOurs(attrValue)
  // Keeps a style only if it loads nothing. One that does needs brackets, and other styles need them only for colours.
  // A backslash could disguise them.
  if (attrName === 'style') attribute.keepAttr = !/[\\(]/.test(attrValue.replace(/(rgb|hsl)a?\(/gi, ''))
})

// Removes a picture that has lost its address, since it would only look broken.
guarded.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName === 'IMG' && !element.hasAttribute('src')) element.remove()
})

const TAG_OR_SIGN =
  /<\/?([a-z][a-z\d]*)(?:\s+(?:open|[\w:-]+\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'<>]+)))*\s*\/?>|<(?=\/?[a-z])/gi
const isKnown = (tag: string) => !(document.createElement(tag) instanceof HTMLUnknownElement)

/** Escapes each "<" that begins no tag, as in "ALT<ULN and AST>ULN". */
const withSigns = (markup: string) =>
  markup.replace(TAG_OR_SIGN, (found, tag?: string) =>
    tag && isKnown(tag) ? found : found.replace('<', '&lt;'),
  )

/**
 * Like `sanitise`, for the words of a language model. A picture is fetched without a tap, and its address could carry
 * patients' data to any host, so only our own hosts' are kept.
 */
export const sanitiseAnswer = (markup: string): string =>
  guarded.sanitize(withSigns(markup), { ...RULES, FORBID_ATTR: [...RULES.FORBID_ATTR, 'srcset'] })
