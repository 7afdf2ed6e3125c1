const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Makes a value safe inside HTML or SVG, as text or in a quoted attribute. */
export const escapeHtml = (value: unknown) =>
  String(value).replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign)

/** A whole web page for a phone, in the app's look. `body` is markup: escape what goes into it. */
export function htmlPage(title: string, body: string): string {
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${escapeHtml(title)}</title>
<style>
  body { max-width: 720px; margin: 0 auto; padding: 16px; color: #1f2430; background: #fff; font: 15px/1.7 system-ui, sans-serif }
  h1 { font-size: 20px } h2 { margin-top: 28px; font-size: 17px }
  a { color: #386ef5 }
  button { padding: 8px 20px; border: 0; border-radius: 8px; color: #fff; background: #386ef5; font: inherit; cursor: pointer }
  input, select { padding: 6px 8px; border: 1px solid #d5d9e2; border-radius: 6px; background: #fff; font: inherit }
  table { width: 100%; border-collapse: collapse } th, td { padding: 6px 8px; border-bottom: 1px solid #eceef3; text-align: left }
</style>
${body}
</html>`
}
