import type { Product } from '@/features/articles/api'
import { table, type World } from '../world'
import { daysAgo, timeText } from './dates'
import { videoClip } from './documents'
import { categoryTree, newsArticles } from './news'
import { cover } from './pictures'
import { TEAM } from './teams'

/** The ids of seeded articles that tests and other seeds name. */
export const ARTICLE = {
  targeted: 'article-targeted',
  chemo: 'article-chemo',
  /** An article with a video. */
  surgery: 'article-surgery',
  /** An article from elsewhere: it has styles, a table, and a script that must never run. */
  styled: 'article-styled',
  runningActivity: 'library-1',
  endedActivity: 'library-2',
} as const

export const LIBRARY_TOPICS = categoryTree('library-topic', {
  肺癌: ['认识疾病', '治疗与用药', '康复随访'],
  乳腺癌: ['认识疾病', '治疗与用药', '康复随访'],
  结直肠癌: ['认识疾病', '治疗与用药', '康复随访'],
  胃癌: ['认识疾病', '治疗与用药', '康复随访'],
})
const LIBRARY_TITLES = [
  ['的分期是什么意思', '为什么要做基因检测'],
  ['化疗前需要做的准备', '免疫治疗常见问题'],
  ['出院后的复查安排', '康复期怎样吃、怎样动'],
]

/** The titles of each team's articles, by the number of their tag among the team's tags. 0 stands for no tag. */
// prettier-ignore
const TEAM_TITLES: Record<number, string[]> = {
  0: ['门诊就诊流程', '异地医保报销须知', '住院物品清单'],
  1: ['止痛药的正确用法', '漏服药物怎么办', '升白针使用须知'],
  2: ['皮疹的居家护理', '腹泻时如何补液', '口腔溃疡的预防', '白细胞降低怎么办'],
  3: ['高蛋白饮食怎么搭配', '食欲不好时的小办法'],
  4: ['呼吸功能训练', '伤口与引流管护理'],
  5: ['增强CT检查须知', '看懂肿瘤标志物'],
  6: ['睡不好怎么办', '写给家属的话'],
}

const body = (world: World, title: string) =>
  `<p>这篇资料帮助您了解“${title.replace(/<.*?>/g, '')}”，请和家人一起阅读。</p><p><img src="${cover(world, '安心治疗 规律随访')}" alt="图片"></p>` +
  '<h2>日常要点</h2><ol><li>按医嘱用药，不自行停药或调整剂量。</li><li>每天记录体温、体重和不适。</li><li>按时复查，及时上传检查报告。</li></ol>' +
  '<h2>何时就医</h2><p>体温超过<strong>38℃</strong>、呼吸困难或无法进食时，请立即到医院就诊。</p>'

const STYLED_BODY =
  '<section style="padding:12px;background:#ebf1fe;border-radius:8px"><p style="text-align:center"><span style="color:#386ef5">术后两年内请按下表复查</span></p></section>' +
  '<table style="width:100%"><tr><th>时间</th><th>项目</th></tr><tr><td>每3个月</td><td>血常规、肿瘤标志物</td></tr><tr><td>每6个月</td><td>胸腹部CT</td></tr></table>' +
  '<script>throw new Error("a script in an article ran")</script>'

function article(world: World, id: string, title: string, days: number, rest: Partial<Product>): Product {
  const time = timeText(daysAgo(days, '15:20'))
  const times = { createTime: time, publishTime: time, updateTime: time }
  return { id, title, status: 'Enable', content: body(world, title), viewCount: days * 7, ...times, ...rest }
}

function teamArticles(world: World): Product[] {
  const rows: [id: string, title: string, tag: number, rest?: Partial<Product>][] = [
    [ARTICLE.targeted, '靶向药服用须知与常见不良反应', 1],
    [ARTICLE.chemo, '化疗期间的饮食与感染预防', 3],
    [ARTICLE.surgery, '术后康复锻炼指南', 4, { videoUrl: videoClip(world) }],
    [ARTICLE.styled, '术后复查时间表', 5, { content: STYLED_BODY }],
  ]
  for (const [tag, titles] of Object.entries(TEAM_TITLES)) {
    for (const title of titles) rows.push([`article-${rows.length + 1}`, title, Number(tag)])
  }
  return rows.map(([id, title, tag, rest], index) =>
    article(world, id, title, index * 3 + 2, {
      rowId: `row-of-${id}`,
      productType: 'PrivyPatientEducation',
      teamId: TEAM.main,
      categoryIds: tag ? [`topic-${tag}-of-${TEAM.main}`] : [],
      ...rest,
    }),
  )
}

function libraryArticles(world: World): Product[] {
  const activity = {
    jumpSupport: true,
    validTitle: '报名线上患教课',
    inValidTitle: '活动已结束',
    appPath: `${world.origin}/view/article.html?id=${ARTICLE.runningActivity}`,
  }
  const special: Record<string, Partial<Product>> = {
    [ARTICLE.runningActivity]: { extContent: activity, enableNew: true, enableTop: 1 },
    [ARTICLE.endedActivity]: { extContent: { ...activity, activityEnd: true }, enableHot: true },
    'library-3': { videoUrl: videoClip(world), enableNew: true, enableHot: true },
  }
  const rows = LIBRARY_TOPICS.flatMap(({ name, children = [] }) =>
    children.flatMap(
      ({ id }, at) => LIBRARY_TITLES[at]?.map((title) => ({ topicId: id, title: name + title })) ?? [],
    ),
  )
  return rows.map(({ topicId, title }, index) => {
    const id = `library-${index + 1}`
    const rest = { categoryIds: [topicId], sharePublic: true, sort: rows.length - index, ...special[id] }
    return article(world, id, title, index * 5 + 4, { productType: 'PatientEducation', ...rest })
  })
}

/** Team articles, the public library and the news. */
export const articlesIn = table((world) => [
  ...teamArticles(world),
  ...libraryArticles(world),
  ...newsArticles(world),
])
