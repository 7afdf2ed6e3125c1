import { existsSync, readdirSync } from 'node:fs'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { LinkQuery } from '@/urls/links'
import type { Route } from '@/urls/pageTable'
import type { World } from '../../sandbox/world'
import type { Start } from './app'
import type { Stored } from './storage'

/** How the tests open one page: its query, account and storage. */
export interface Sample<R extends Route = Route> extends Start {
  query?: LinkQuery<R>
  /** What the previous screen stores for this page. Missing, unlike `storage`, when a test opens the page directly. */
  handOver?: Stored
  /** The route to which the page redirects at once, if it does. */
  leadsTo?: Route
  /** Set for a page that names no patient although it was opened from one: it belongs to the team, or is a search. */
  ofNobody?: true
  /** Set for a page that can be left only by a button of its own, and not by going back. */
  holdsBack?: true
}

/** What `e2e/walk/<feature>.ts` exports as `samples`: how to open each of the feature's pages. */
export type Samples = { [R in Route]?: Sample<R> | ((world: World) => Sample<R>) }

/** Merges the objects that several files export under one name, such as `routes`. */
async function gather(name: string, files: string[]): Promise<object> {
  const modules = files.filter(existsSync).map((file) => import(pathToFileURL(resolve(file)).href))
  return Object.assign({}, ...(await Promise.all(modules)).map((module) => module[name]))
}

const features = readdirSync('src/features')

export const routesWithPage = Object.keys(
  await gather(
    'routes',
    features.map((feature) => `src/features/${feature}/routes.ts`),
  ),
) as Route[]

const samples: Samples = await gather(
  'samples',
  readdirSync('e2e/walk').map((file) => `e2e/walk/${file}`),
)

export function sampleOf(route: Route, world: World): Sample {
  const sample = samples[route]
  if (!sample) throw new Error(`${route} has no sample: add one in e2e/walk/<feature>.ts`)
  return (typeof sample === 'function' ? sample(world) : sample) as Sample
}
