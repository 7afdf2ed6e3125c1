import { unescape } from 'node:querystring'
import type { UserInfo } from '@/common/user'
import { fileAt } from './engine/files'
import { escapeHtml, htmlPage } from './engine/html'
import { reportSheet } from './seed/pictures'
import { leadOf, teamsOf } from './seed/teams'
import { usersIn } from './seed/users'
import { control, serve } from './serve'
import { table, type World } from './world'

/** The link that opens a WeChat mini program. To try it without WeChat, set `/view/mini-program.html`. */
const jumpIn = table(() => ({ link: 'weixin://dl/business/?t=sandbox' }))

const ABOUT_US = `<h2>让院外随访有据可依</h2>
<p>Tavio 帮助肿瘤科医生在两次就诊之间了解患者：症状反馈、检验结果和用药情况汇集在一处，异常指标及时提醒。</p>
<p>本文是沙箱中的示例文本。</p>`

const shootingAdviceIn = table((world) => {
  const sample = reportSheet(world, '血常规检验报告（示例）', [
    ['项目', '结果', '参考范围'],
    ['白细胞', '5.6', '3.5-9.5'],
    ['血红蛋白', '128', '115-150'],
    ['血小板', '214', '125-350'],
  ])
  return `<h2>这样拍，识别更准确</h2>
<ol>
  <li>把报告<strong>平铺</strong>在桌面上，每次只拍一页。</li>
  <li>手机与纸面平行，四个角都在画面内。</li>
  <li>光线均匀，避免反光、阴影和手指遮挡。</li>
  <li>确认姓名、日期和数值清晰可辨。</li>
</ol>
<h2>示例</h2>
<p><img src="${escapeHtml(sample)}" alt="拍摄清晰的检验报告"></p>`
})

/** Adds the fields about a doctor that the app passes on to customer service. */
export function withServiceFields(world: World, user: UserInfo): UserInfo {
  if (!user.physician) return user
  const teams = teamsOf(world, user.id)
  const leadName = (teamId: string) =>
    usersIn(world).find(({ id }) => id === leadOf(world, teamId)?.userId)?.physician?.name
  const { name: nickName, headImg: headPic } = user.physician
  const physicianGetSobot = {
    teamName: teams.map((team) => team.teamName).join('；'),
    teamAdminUserName: teams.map((team) => leadName(team.id)).join('；'),
  }
  return {
    ...user,
    physician: { nickName, headPic, phoneNo: user.phoneNo, physicianGetSobot, ...user.physician },
  }
}

function customerService(query: Record<string, string>): string {
  const rows = Object.entries(query).map(
    ([name, value]) =>
      `<tr><th>${escapeHtml(name)}</th><td style="overflow-wrap: anywhere">${escapeHtml(value)}</td></tr>`,
  )
  return htmlPage(
    '在线客服',
    `<h1>在线客服</h1><p>您好，这里是沙箱中的示例客服页。</p>
<details><summary>客服收到的来访信息</summary><table>${rows.join('')}</table></details>`,
  )
}

/** A page that draws its own header and gives the app commands, as the year-end report does. */
function customPage({ name }: Record<string, string>): string {
  const commands = { goBack: '返回', WXSceneSession: '分享给好友', WXSceneTimeline: '分享到朋友圈' }
  const buttons = Object.entries(commands).map(
    ([command, label]) => `<button onclick="post('${command}')">${label}</button>`,
  )
  return htmlPage(
    '活动页',
    `<h1>${escapeHtml(name || '访客')}，您好</h1><p style="display: flex; flex-wrap: wrap; gap: 8px">${buttons.join('')}</p>
<script>
  const post = (navigateBackDelta) =>
    parent.postMessage({ data: { navigateBackDelta, url: location.origin + location.pathname } }, '*')
</script>`,
  )
}

/** Plays the preview service. It can only show documents that the sandbox has drawn. */
function onlinePreview({ url = '' }: Record<string, string>, world: World): string {
  // The document's address comes as unescaped Base64 text, so its "+" arrive as blanks.
  const address = unescape(Buffer.from(url.replaceAll(' ', '+'), 'base64').toString())
  const text = fileAt(world, address)?.text
  if (!text) return htmlPage('文件预览', '<p>该文件无法预览。</p>')
  const lines = text.lines.map((line) => `<p>${escapeHtml(line)}</p>`)
  return htmlPage(text.title, `<h1>${escapeHtml(text.title)}</h1>${lines.join('')}`)
}

export const viewers = serve(
  { '/we-chat/app/evocation': (_, { world }) => ({ data: jumpIn(world).link || undefined }) },
  {
    title: '网页与跳转',
    open: ['/we-chat/app/evocation'],
    metaData: (world) => ({
      AboutUs: ABOUT_US,
      PhysicianAboutUs: ABOUT_US,
      Examples: shootingAdviceIn(world),
    }),
    pages: {
      '/view/customer-service.html': customerService,
      '/onlinePreview': onlinePreview,
      '/landing': () =>
        htmlPage('Tavio', '<h1>欢迎使用 Tavio</h1><p>打开应用，在“病例讨论”中查看并加入会议。</p>'),
      '/view/custom.html': customPage,
      '/view/mini-program.html': () =>
        htmlPage('小程序', '<h1>已跳转</h1><p>在手机上，这里会打开微信小程序。</p>'),
    },
    controls: {
      setJumpLink: control('修改小程序跳转链接（留空则不返回）', { link: '' }, ({ link }, world) => {
        jumpIn(world).link = link
      }),
    },
  },
)
