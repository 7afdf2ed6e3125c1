import { ARTICLE } from '../../sandbox/seed/articles'
import { NEWS } from '../../sandbox/seed/news'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const storage = { teamId: TEAM.main }

export const samples = {
  'pages/article/teaching-list': { storage },
  'pages/article/teaching-detail': { storage, query: { id: ARTICLE.surgery, type: 'my' } },
  'pages/article/teaching-edit': { storage, query: { id: ARTICLE.surgery, type: 'edit' } },
  'pages/news/list': {},
  'pages/column-detail': { query: { id: NEWS.landscapeVideo } },
} satisfies Samples
