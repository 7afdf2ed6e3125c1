import type { Category } from '@/common/categories'
import type { Product } from '@/features/articles/api'
import type { World } from '../world'
import { daysAgo, timeText } from './dates'
import { videoClip } from './documents'
import { cover } from './pictures'
import { seededRandom } from './random'

/** The ids of seeded news articles that tests name. */
export const NEWS = {
  /** A news article with three pictures and a link. */
  illustrated: 'news-1',
  landscapeVideo: 'news-2',
  uprightVideo: 'news-3',
  /** A news article for which the server replies that the app is too old. */
  needsUpdate: 'news-4',
  withdrawn: 'news-5',
} as const

/** A category tree of two levels. An id consists of the prefix and the positions: `column-1`, `column-1-2`. */
export const categoryTree = (prefix: string, names: Record<string, string[]>): Category[] =>
  Object.entries(names).map(([name, children], at) => ({
    id: `${prefix}-${at + 1}`,
    name,
    children: children.map((child, index) => ({ id: `${prefix}-${at + 1}-${index + 1}`, name: child })),
  }))

export const COLUMNS = categoryTree('column', {
  学术前沿: ['研究进展', '指南解读', '会议速递'],
  临床实践: ['病例分享', '不良反应管理'],
  平台动态: [],
})

const TOPICS = ['肺癌', '乳腺癌', '结直肠癌', '胃癌', '肝癌', '食管癌']
const SERIES: [columnId: string, title: string][] = [
  ['column-1-1', '靶向治疗耐药后的研究进展'],
  ['column-1-1', '围手术期免疫治疗：证据与争议'],
  ['column-1-1', 'ctDNA监测能否指导辅助治疗'],
  ['column-1-1', '细胞治疗（CAR-T）早期研究盘点'],
  ['column-1-2', '诊疗指南年度更新要点'],
  ['column-1-3', '学术年会口头报告速览'],
  ['column-2-1', '多学科讨论病例一则'],
  ['column-2-2', '治疗相关不良反应的居家管理'],
]

const SAMPLE = '<p>本文是沙箱中的示例内容，不能作为诊疗依据。</p>'

function body(world: World, topic: string) {
  const figure = (caption: string) => `<p><img src="${cover(world, caption)}" alt="${caption}"></p>`
  return (
    `<h2>背景</h2><p>${topic}的治疗日益依赖分子分型和全程管理，规律随访是及时发现复发和不良反应的前提。</p>${figure('研究设计')}` +
    `<h2>要点</h2><ul><li>治疗前完善基线评估</li><li>每6至8周评价一次疗效</li><li>用患者自报结局补充门诊随访</li></ul>` +
    `${figure('主要结果')}${figure('随访建议')}<p><a href="${world.origin}/view/article.html?id=${NEWS.landscapeVideo}">延伸阅读</a></p>${SAMPLE}`
  )
}

export function newsArticles(world: World): Product[] {
  const random = seededRandom('news')
  const special: Record<string, Partial<Product>> = {
    [NEWS.landscapeVideo]: { videoUrl: videoClip(world), videoType: 'Horizontal' },
    [NEWS.uprightVideo]: { videoUrl: videoClip(world), videoType: 'Vertical' },
    [NEWS.withdrawn]: { status: 'Disable' },
  }
  return SERIES.flatMap(([columnId, subject]) => TOPICS.map((topic) => ({ columnId, subject, topic }))).map(
    ({ columnId, subject, topic }, index) => {
      const id = `news-${index + 1}`
      const time = timeText(daysAgo(index * 2 + 1, '10:30'))
      return {
        id,
        productType: 'DoctorArticle',
        positionType: 'InfoList',
        status: 'Enable',
        title: topic + subject,
        intro: `<p><b>${topic}</b>专题：梳理近期证据，给出随访建议。</p>`,
        content: body(world, topic),
        coverPic: cover(world, topic, 440, 292),
        categoryIds: [columnId],
        createTime: time,
        publishTime: time,
        updateTime: time,
        viewCount: random.int(80, 3000),
        collectCount: random.int(1, 60),
        likeCount: random.int(0, 200),
        ...special[id],
      }
    },
  )
}
