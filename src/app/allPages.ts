import { calls } from 'virtual:calls'
import { learnCalls } from '@/common/server/writes'
import type { Pages } from '@/urls/pages'

const features = import.meta.glob<Pages>('../features/*/routes.ts', { eager: true, import: 'routes' })

learnCalls(calls)

export const pages: Pages = Object.assign({}, ...Object.values(features))
