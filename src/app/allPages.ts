import type { Pages } from '@/urls/pages'

const features = import.meta.glob<Pages>('../features/*/routes.ts', { eager: true, import: 'routes' })

export const pages: Pages = Object.assign({}, ...Object.values(features))
