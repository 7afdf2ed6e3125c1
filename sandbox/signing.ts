import type { FaceVerificationAnswer } from '@/store/signing/answer'
import { escapeHtml, htmlPage } from './engine/html'
import { serve } from './serve'
import { newId, table, type World } from './world'

/** Callbacks that run once the user has signed, by the ticket in the signing page's address. */
const effectsIn = table(() => new Map<string, (() => void) | undefined>())

/** The address of a signing page that will post these fields back, with its own `code`. */
export function signingAddress(world: World, answer: FaceVerificationAnswer = {}, onSigned?: () => void) {
  const ticket = newId(world, 'signature')
  effectsIn(world).set(ticket, onSigned)
  const query = new URLSearchParams({
    ticket,
    answer: JSON.stringify(answer),
    url: `${world.origin}/view/jsbridge.html`,
  })
  return `${world.origin}/sandbox/sign?${query}`
}

const signingPage = ({ answer = '{}', ticket = '' }: Record<string, string>) =>
  htmlPage(
    '电子签名',
    `<h1>电子签名</h1>
<p>这里代替刷脸核身和电子签名服务，请选择本次的结果。</p>
<form action="/view/jsbridge.html" style="display: grid; gap: 12px">
  <input type="hidden" name="answer" value="${escapeHtml(answer)}">
  <input type="hidden" name="ticket" value="${escapeHtml(ticket)}">
  <button name="code" value="0">签署成功</button>
  <button name="code" value="1" style="background: #e23b32">刷脸失败</button>
  <button name="code" value="2" style="background: #596174">拒绝签署</button>
</form>`,
  )

function returnPage({ code, ticket = '' }: Record<string, string>, world: World) {
  if (code === '0') effectsIn(world).get(ticket)?.()
  return htmlPage(
    '正在返回',
    `<p>正在返回…</p>
<script>
  const query = new URLSearchParams(location.search)
  const answer = JSON.parse(query.get('answer') ?? '{}')
  const code = query.get('code')
  parent.postMessage({ data: { ...answer, code, h5faceId: code === '2' ? undefined : 'sandbox' } }, '*')
</script>`,
  )
}

export const signing = serve(
  { '/kyc/web/login': (_, { world }) => ({ data: signingAddress(world) }) },
  { pages: { '/sandbox/sign': signingPage, '/view/jsbridge.html': returnPage } },
)
