import type { Hono } from 'hono'
import { ACCOUNTS, SIGN_IN_CODE } from '../seed/accounts'
import { refuse, type Control, type Module } from '../serve'
import type { World } from '../world'
import { escapeHtml, htmlPage } from './html'

export function runControl(world: World, modules: readonly Module[], name: string, args: object): unknown {
  const control =
    modules.map(({ controls }) => controls?.[name]).find(Boolean) ?? refuse(-404, `没有 ${name}`)
  return control.run({ ...control.defaults, ...args }, world)
}

function field(name: string, value: string | number | boolean, choices?: readonly string[]): string {
  if (choices) {
    const options = choices.map(
      (choice) => `<option ${choice === value ? 'selected' : ''}>${escapeHtml(choice)}`,
    )
    return `<select name="${name}">${options.join('')}</select>`
  }
  if (typeof value === 'boolean') return `<input name="${name}" type="checkbox" ${value ? 'checked' : ''}>`
  const type = typeof value === 'number' ? 'type="number" step="any"' : `list="${name}s"`
  return `<input name="${name}" ${type} value="${escapeHtml(value)}">`
}

function form([name, { title, defaults, choices }]: [string, Control]): string {
  const fields = Object.entries(defaults).map(
    ([key, value]) => `<label>${key} ${field(key, value, choices?.[key])}</label>`,
  )
  return `<form action="/sandbox/controls/${name}" aria-label="${escapeHtml(title)}">
    <b>${escapeHtml(title)} <code>${name}</code></b>${fields.join('')}<button>执行</button><output></output></form>`
}

const STYLE = `<style>
  summary { padding: 10px 0; border-top: 1px solid #eceef3; font-weight: 600; cursor: pointer }
  form { display: flex; flex-wrap: wrap; gap: 8px 12px; align-items: center; margin-bottom: 10px; padding: 12px; border-radius: 10px; background: #f5f6fa }
  b, output { width: 100%; overflow-wrap: anywhere } output:empty { display: none } output img { width: 220px }
  code, label { color: #667085; font-size: 13px; font-weight: 400 } [type=number] { width: 70px } button { padding: 5px 16px }
</style>`

const SCRIPT = `<script>
  addEventListener('submit', async (event) => {
    event.preventDefault()
    const form = event.target
    const valueOf = (field) => ({ checkbox: field.checked, number: Number(field.value) })[field.type] ?? field.value
    const args = Object.fromEntries([...form.querySelectorAll('[name]')].map((field) => [field.name, valueOf(field)]))
    const post = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(args) }
    const { success, message, data } = await (await fetch(form.getAttribute('action'), post)).json()
    form.querySelector('output').replaceChildren(
      data?.picture
        ? Object.assign(new Image(), { src: data.picture })
        : success ? '已执行 ' + (JSON.stringify(data) ?? '') : message,
    )
  })
</script>`

function controlsPage(modules: readonly Module[]): string {
  const accounts = Object.entries(ACCOUNTS).map(
    ([id, { phoneNo, name, about }]) =>
      `<tr><td>${phoneNo}<br><code>${id}</code><td>${name}<br><small>${about}</small>`,
  )
  const sections = modules.map(({ title = '其他', controls }) =>
    controls
      ? `<details><summary>${title}</summary>${Object.entries(controls).map(form).join('')}</details>`
      : '',
  )
  const suggestions = (id: string, values: string[]) =>
    `<datalist id="${id}">${values.map((value) => `<option value="${value}">`).join('')}</datalist>`
  return htmlPage(
    'Tavio 沙箱',
    `${STYLE}<h1>Tavio 沙箱</h1>
    <p>在这里扮演患者、审核员和服务器。数据都是虚构的，重启后复原。<a href="/" target="_blank">打开应用</a></p>
    <details open><summary>账号（验证码 ${SIGN_IN_CODE}）</summary><table>${accounts.join('')}</table></details>
    ${sections.join('')}${suggestions('users', Object.keys(ACCOUNTS))}
    ${suggestions('paths', modules.flatMap(({ handlers }) => Object.keys(handlers)).sort())}${SCRIPT}`,
  )
}

/** The page `/sandbox/`, and `POST /sandbox/controls/<name>` with the fields as JSON. */
export function mountControls(app: Hono, world: World, modules: readonly Module[]) {
  app.on('GET', ['/sandbox', '/sandbox/'], (http) => http.html(controlsPage(modules)))
  app.post('/sandbox/controls/:name', async (http) => {
    const data = await runControl(world, modules, http.req.param('name'), await http.req.json())
    return http.json({ success: true, data })
  })
}
