import DOMPurify from 'dompurify'

/** Markup with its formatting, pictures and links, and nothing that runs, asks or restyles the app. */
export function sanitise(markup: string): string {
  return DOMPurify.sanitize(markup, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog', 'map', 'area'],
    FORBID_ATTR: ['id', 'name', 'target', 'popover', 'autoplay'],
  })
}
