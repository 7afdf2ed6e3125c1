import type { Banner, Shortcut } from '@/features/home/api'
import { table, type World } from '../world'
import { COLUMNS } from './news'
import { drawing } from './pictures'

type Colours = [light: string, dark: string]

const BLUE: Colours = ['#6ea0ff', '#386ef5']
const GREEN: Colours = ['#4fd6ab', '#17a879']
const ORANGE: Colours = ['#ffbd63', '#f98a25']
const PURPLE: Colours = ['#a892ff', '#7357e0']
const TEAL: Colours = ['#5cd0ee', '#1ea3d6']
const ROSE: Colours = ['#ff97a1', '#f25b72']

/** The pictures in the home page's icons: SVG paths on a grid of 24 × 24. */
const SIGNS = {
  chat: 'M7 4h10a3 3 0 0 1 3 3v7a3 3 0 0 1-3 3h-5l-4 3v-3H7a3 3 0 0 1-3-3V7a3 3 0 0 1 3-3zM12 8v5M9.5 10.500h5',
  people:
    'M12 5a3 3 0 1 0 .01 0M7 20v-1a5 5 0 0 1 10 0v1M5.5 8a2 2 0 0 0 0 4M18.5 8a2 2 0 0 1 0 4M2.5 18a4 4 0 0 1 2-3M21.5 18a4 4 0 0 0-2-3',
  heart: 'M12 20 4.8 12.800A4.8 4.8 0 0 1 12 6.500a4.8 4.8 0 0 1 7.2 6.300zM8 12.500h2l1.3-2 1.6 4 1.1-2h2',
  video: 'M5 6h8a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2zM15 10.5 21 8v8l-6-2.5',
  plan: 'M7 5h10a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM9 3v4M15 3v4M9 14l2 2 4-4',
  book: 'M12 6.500C10 5 7 4.5 3.5 5.500v13C7 17.5 10 18 12 19.500c2-1.5 5-2 8.5-1v-13C17 4.5 14 5 12 6.500v13',
  card: 'M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V7a2 2 0 0 1 2-2zM9 8.500a1.8 1.8 0 1 0 .01 0M6 16c1-2 5-2 6 0M15 10h3M15 14h3',
  news: 'M6 4h12a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM8 9h8M8 12.500h8M8 16h4',
}

const ground = ([light, dark]: Colours, width: number, height: number, radius: number) =>
  `<linearGradient id="g" x2="1" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></linearGradient>
  <rect width="${width}" height="${height}" rx="${radius}" fill="url(#g)"/>`

const sign = (path: string, x: number, y: number, scale: number) =>
  `<path d="${path}" transform="translate(${x} ${y}) scale(${scale})" fill="none" stroke="#fff"
    stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"/>`

const SHORTCUTS: [title: string, sign: string, colours: Colours, relUrl?: string][] = [
  ['个人问诊', SIGNS.chat, BLUE, '/pages/order/list?current2=0'],
  ['MDT问诊', SIGNS.people, GREEN, '/pages/order/list?current2=1'],
  ['随访服务包', SIGNS.heart, ORANGE, '/pages/order/list?current2=2'],
  ['病例讨论', SIGNS.video, PURPLE, '/pages/medical/index'],
  ['管理计划', SIGNS.plan, TEAL, '/pages/management-plan/list'],
  ['患教资料', SIGNS.book, ROSE, '/pages/article/teaching-list'],
  ['学术资讯', SIGNS.news, GREEN],
  ['年终报告', SIGNS.card, BLUE, '{origin}/#/pages/user/summary?iscustom=1&userId={user}'],
]

const [FRONTIERS] = COLUMNS
const GUIDELINES = { parentCategoryId: FRONTIERS?.id, categoryId: FRONTIERS?.children?.[1]?.id }

export const shortcutsIn = table((world) =>
  SHORTCUTS.map(([title, path, colours, relUrl], index): Shortcut => ({
    title,
    relUrl: relUrl?.replace('{origin}', world.origin),
    shortcutType: relUrl ? 'Url' : 'Category',
    ...(!relUrl && GUIDELINES),
    coverPic: drawing(world, 88, 88, ground(colours, 88, 88, 28) + sign(path, 19, 19, 2.08)),
    sort: SHORTCUTS.length - index,
  })),
)

function banner(
  world: World,
  title: string,
  line: string,
  path: string,
  colours: Colours,
  link: string,
): Banner {
  const shapes = `${ground(colours, 702, 176, 0)}
    <g fill="#fff" opacity=".12"><circle cx="590" cy="88" r="62"/><circle cx="590" cy="88" r="112"/></g>
    ${sign(path, 552, 50, 3.2)}
    <text x="36" y="78" font-size="34" font-weight="bold" fill="#fff">${title}</text>
    <text x="36" y="120" font-size="23" fill="#fff" opacity=".9">${line}</text>`
  return { id: `banner-${title}`, title, link, coverPic: drawing(world, 702, 176, shapes) }
}

export const bannersIn = table((world) => [
  banner(
    world,
    '邀请患者扫码报到',
    '出院不失联，随访从一张名片开始',
    SIGNS.card,
    ['#3d74f6', '#62c0f5'],
    '/pages/physician/business-card',
  ),
  banner(
    world,
    '全程管理入门指南',
    '三步建好团队、计划与预警',
    SIGNS.heart,
    ['#13a17a', '#5bd0b4'],
    `${world.origin}/sandbox/primer?from=home&step=1`,
  ),
])

export const coverPicture = (world: World) =>
  drawing(
    world,
    534,
    680,
    `${ground(BLUE, 534, 680, 32)}<circle cx="267" cy="230" r="130" fill="#fff" opacity=".14"/>
    ${sign(SIGNS.heart, 183, 146, 7)}
    <g text-anchor="middle" fill="#fff"><text x="267" y="440" font-size="44" font-weight="bold">肿瘤防治宣传周</text>
    <text x="267" y="490" font-size="26">分享名片，让随访更近一步</text>
    <rect x="137" y="540" width="260" height="76" rx="38"/>
    <text x="267" y="589" font-size="30" fill="#386ef5">立即参与</text></g>`,
  )
