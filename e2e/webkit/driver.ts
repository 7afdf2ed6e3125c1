import { spawn } from 'node:child_process'
import { setTimeout as pause } from 'node:timers/promises'

const DRIVER = 'http://127.0.0.1:4567'
const IPHONE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148'

async function command<Value>(method: string, path: string, body?: object): Promise<Value> {
  const reply = await fetch(DRIVER + path, { method, body: body && JSON.stringify(body) })
  const { value } = (await reply.json()) as { value: Value & { error?: string; message?: string } }
  if (!reply.ok) throw new Error(`${path}: ${value.error} ${value.message}`)
  return value
}

/** Tries again until it no longer throws. */
export async function eventually<Value>(attempt: () => Promise<Value>, seconds = 15): Promise<Value> {
  const end = Date.now() + seconds * 1000
  for (;;) {
    try {
      return await attempt()
    } catch (error) {
      if (Date.now() > end) throw error
      await pause(100)
    }
  }
}

/**
 * Runs in the page. Finds the last visible element with this label, placeholder or text, which may end with a number.
 */
function seek(name: string) {
  const found = [...document.querySelectorAll<HTMLElement>('body *')].findLast((element) => {
    const text = element.textContent?.replace(/\s+/g, ' ').trim()
    const names = [element.ariaLabel, element.getAttribute('placeholder'), text]
    if (!names.some((own) => own?.replace(/[ (]\d.*/, '') === name)) return false
    return !element.closest('[inert]') && element.checkVisibility() && element.clientHeight > 0
  })
  found?.scrollIntoView({ block: 'nearest', inline: 'center' })
  return found
}

/** Starts the browser at about phone size, with a microphone that is not real. */
export async function openWebKit() {
  const driver = spawn('WebKitWebDriver', ['-p', new URL(DRIVER).port], { stdio: 'ignore' })
  const args = ['--automation', `--user-agent=${IPHONE}`]
  for (const setting of ['media-stream', 'mock-capture-devices']) args.push(`--enable-${setting}=true`)
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': { args } } }
  const { sessionId } = await eventually(() =>
    command<{ sessionId: string }>('POST', '/session', { capabilities }),
  )
  const send = <Value>(path: string, body: object) =>
    command<Value>('POST', `/session/${sessionId}${path}`, body)

  /** Runs a function in the page, and waits for its promise. */
  const run = <Input extends unknown[], Output>(script: (...input: Input) => Output, ...input: Input) =>
    send<Awaited<Output>>('/execute/sync', { script: `return (${script})(...arguments)`, args: input })

  /** The element's reference, in the form that the driver needs. */
  async function find(name: string) {
    const reference = (await run(seek, name)) as unknown as Record<string, string> | null
    if (!reference) throw new Error(`Nothing on screen is called ${name}`)
    return reference
  }

  // Again while the page still moves.
  const act = (name: string, action: string, body: object) =>
    eventually(async () => send(`/element/${Object.values(await find(name))[0]}/${action}`, body))

  await send('/window/rect', { width: 375, height: 812 })
  return {
    run,
    go: (url: string) => send('/url', { url }),
    see: (name: string) => eventually(() => find(name)),
    tap: (name: string) => act(name, 'click', {}),
    type: (name: string, text: string) => act(name, 'value', { text }),
    async hold(name: string, seconds: number) {
      const actions = [
        { type: 'pointerMove', origin: await eventually(() => find(name)), x: 0, y: 0 },
        { type: 'pointerDown', button: 0 },
        { type: 'pause', duration: seconds * 1000 },
        { type: 'pointerUp', button: 0 },
      ]
      await send('/actions', { actions: [{ type: 'pointer', id: 'finger', actions }] })
    },
    async close() {
      await command('DELETE', `/session/${sessionId}`)
      driver.kill()
    },
  }
}
