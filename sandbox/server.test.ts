// @vitest-environment node
import { once } from 'node:events'
import { get } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { modules } from './endpoints'
import { addressOf } from './engine/addresses'
import { storeFile } from './engine/files'
import { PATIENT } from './seed/patients'
import { PERMISSION_CATALOGUE } from './seed/permissions'
import { reportSheet } from './seed/pictures'
import { TEAM } from './seed/teams'
import { userOf } from './seed/users'
import { startSandbox, type Sandbox } from './server'
import { isWatching, push } from './socket'

let sandbox: Sandbox
let token: string

beforeEach(async () => {
  sandbox = await startSandbox()
  token = sandbox.signIn('doctor').token
})
afterEach(() => sandbox.close())

async function call(path: string, body: object = {}) {
  const init = { method: 'POST', headers: { 'X-Access-Token': token }, body: JSON.stringify(body) }
  return (await fetch(sandbox.url + addressOf(path), init)).json()
}

test.each(['handlers', 'controls', 'pages', 'sockets'] as const)(
  'no two modules claim the same %s',
  (kind) => {
    const names = modules.flatMap((module) => Object.keys(module[kind] ?? {}))
    expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([])
  },
)

const SOURCES = import.meta.glob<string>(['./**/*.ts', '!./seed/**', '!./**/*.test.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

test('each right is checked, as by `requireRight`, but for one that the app does not ask for everywhere', () => {
  const rights = PERMISSION_CATALOGUE.flatMap(({ children = [] }) => children.map(({ value }) => value))
  const code = Object.values(SOURCES).join()
  expect(rights.filter((right) => !code.includes(`'${right}'`))).toEqual(['UpdateCategory'])
})

test('a token works until sign-out, and only in its own world', async () => {
  expect(await call('/user/current-get')).toMatchObject({ success: true, data: { id: 'doctor' } })
  const other = await startSandbox()
  const elsewhere = await fetch(`${other.url}/api/tavio/user/current-get`, {
    headers: { 'X-Access-Token': token },
  })
  expect(await elsewhere.json()).toMatchObject({ code: -1 })
  await other.close()

  await call('/user/logout', { token })
  expect(await call('/user/current-get')).toMatchObject({ success: false, code: -1 })
})

test('what is changed in a user does not reach the next world', async () => {
  Object.assign(userOf(sandbox.world, 'doctor').userReception ?? {}, { bankName: '中国银行' })
  const next = await startSandbox()
  expect(userOf(next.world, 'doctor').userReception).not.toHaveProperty('bankName')
  await next.close()
})

test.each([
  [{ Origin: 'capacitor://localhost' }, 200],
  [{ Origin: 'https://site.example' }, 403],
  [{ Host: 'site.example' }, 403],
])('pages of this machine are answered, and no web site: %o', async (headers, status) => {
  const [reply] = await once(get(`${sandbox.url}/sandbox/`, { headers }), 'response')
  expect(reply.statusCode).toBe(status)
  const opened = once(new WebSocket(`${sandbox.url}/socket`, { headers }), 'open')
  await (status === 200 ? opened : expect(opened).rejects.toThrow('401'))
})

test('a moved path is served only at its own address', async () => {
  expect(await call('/im/message/getWebSocketUrl')).toMatchObject({ success: true })
  await fetch(`${sandbox.url}/api/tavio/im/message/getWebSocketUrl`)
  expect(sandbox.unserved).toEqual(['/api/tavio/im/message/getWebSocketUrl'])
})

test('faults strike once each, in order, and only their path', async () => {
  const path = '/user/current-get'
  sandbox.control('failNext', { path, code: -7 })
  sandbox.control('dropNext', { path })
  sandbox.control('holdNext', { path })
  expect(await call('/userProtocol/check')).toMatchObject({ success: true })
  expect(await call(path)).toMatchObject({ code: -7 })
  await expect(call(path)).rejects.toThrow()

  const held = call(path)
  await vi.waitFor(() => expect(sandbox.received(path)).toHaveLength(3))
  sandbox.control('release')
  expect(await held).toMatchObject({ success: true })
})

test.each(['/patient/remark-update', '/aeRecord/create', '/patient/medical-record/add'])(
  'only members write by %s about the patients of a team',
  async (path) => {
    const who = { id: PATIENT.lung, patientId: PATIENT.lung, teamId: TEAM.outside }
    expect(await call(path, { ...who, model: who })).toMatchObject({ code: -403 })
  },
)

test('a changed meta-data record keeps its other members', async () => {
  sandbox.control('setMetaData', { code: 'captchaSetting', value: '{"other":1}' })
  const { data } = await call('/meta-data/get', { code: 'captchaSetting' })
  expect(JSON.parse(data.dataValues)).toEqual({ captchaTurnOn: false, other: 1 })
  sandbox.control('removeMetaData', { code: 'captchaSetting' })
  expect(await call('/meta-data/list', { query: { dataCode: 'captchaSetting' } })).toMatchObject({ total: 0 })
})

test('the object store takes a file only under the key of its ticket, and serves it back', async () => {
  const { data: ticket } = await call('/media/file/upload/auth/get', { rawName: 'ss.mp3' })
  function upload(key: string) {
    const body = new FormData()
    const fields = {
      key,
      policy: ticket.policy,
      signature: ticket.signature,
      OSSAccessKeyId: ticket.accessKey,
    }
    for (const [name, value] of Object.entries(fields)) body.set(name, value)
    body.set('file', new File(['0123456789'], 'voice', { type: 'audio/mpeg' }))
    return fetch(ticket.host, { method: 'POST', body })
  }
  expect((await upload('uploads/other.mp3')).status).toBe(403)
  expect((await upload(ticket.fullPath)).status).toBe(204)
  expect(await (await fetch(ticket.url, { headers: { Range: 'bytes=2-4' } })).text()).toBe('234')
})

test.each([
  ['image/jpeg', 'inline'],
  ['audio/webm;codecs=opus', 'inline'],
  ['video/mp4', 'inline'],
  ['application/pdf', 'inline'],
  ['text/html', 'attachment'],
  ['image/svg+xml', 'attachment'],
  ['image/png,text/html', 'attachment'],
])('an upload of the type %s is sent %s', async (type, disposition) => {
  const { headers } = await fetch(storeFile(sandbox.world, 'a', { type, bytes: Buffer.from('') }))
  expect(headers.get('Content-Disposition')).toBe(disposition)
})

test.each([
  ['resize,w_300,limit_0', 300, 400],
  ['resize,w_1500', 750, 1000],
  ['resize,w_1500,limit_0/rotate,90', 2000, 1500],
  ['auto-orient,1/quality,q_50/resize,m_fill,w_90,h_90,limit_0', 90, 90],
  ['resize,w_60,limit_0,m_mfit/circle,r_30', 60, 60],
])('the picture query %s gives %i × %i', async (query, width, height) => {
  const picture = await fetch(`${reportSheet(sandbox.world, '血常规')}?x-oss-process=image/${query}`)
  expect(await picture.text()).toContain(`viewBox="0 0 ${width} ${height}"`)
})

test('the socket checks the token, notes the room on screen and pushes', async () => {
  const { data } = await call('/im/message/getWebSocketUrl')
  const connect = (token: string) =>
    new WebSocket(data.websocketUrl.replace('{platform}', 'APP').replace('{token}', token))
  expect((await once(connect('dead'), 'close'))[0]).toBe(1008)

  const socket = connect(token)
  await once(socket, 'open')
  socket.send(JSON.stringify({ chatRoomId: 'room-1', content: 'ping' }))
  await vi.waitFor(() => expect(isWatching(sandbox.world, 'doctor', 'room-1')).toBe(true))
  push(sandbox.world, ['doctor'], 'DiagnosisReport', { tradeId: '1' })
  const [message] = await once(socket, 'message')
  expect(JSON.parse(message)).toEqual({ type: 'DiagnosisReport', data: '{"tradeId":"1"}' })
})
