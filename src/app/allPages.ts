import type { Pages } from '@/urls/pages'

const features = import.meta.glob<Pages>('../features/*/routes.ts', { eager: true, import: 'routes' })

/** The table of all pages: how to load the script of each route. */
export const pages: Pages = Object.assign({}, ...Object.values(features))
