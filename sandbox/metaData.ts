import type { GlobalControlConfig, MetaData } from '@/common/server/metaData'
import { htmlPage } from './engine/html'
import { parseJson } from './engine/json'
import { control, paged, serve, type Module } from './serve'
import { table, type World } from './world'

/** The platform's settings that were changed since the start, by code; undefined for one that was taken away. */
const changedIn = table(() => new Map<string, unknown[] | undefined>())

const isRecord = (value: unknown): value is object => value?.constructor === Object

/** Changes a setting of the platform: replaces its value or, if it is a record, only the members given. */
export function setMetaData(world: World, code: string, value: unknown) {
  changedIn(world).set(code, [...(changedIn(world).get(code) ?? []), value])
}

/** Whether a test has switched on a setting of the platform that is off at the start. */
export const isSwitchedOn = (world: World, name: keyof GlobalControlConfig): boolean =>
  !!Object.assign({}, ...(changedIn(world).get('PlatformCommonData') ?? []))[name]

/** Serves the platform's settings, which the given modules declare under `metaData`. */
export function metaDataOf(modules: readonly Module[]) {
  function textOf(world: World, code: string): string | undefined {
    const changed = changedIn(world)
    if (changed.has(code) && !changed.get(code)) return undefined
    const value = [
      ...modules.map((module) => module.metaData?.(world)[code as keyof MetaData] as unknown),
      ...(changed.get(code) ?? []),
    ].reduce((sum, part) => (isRecord(sum) && isRecord(part) ? { ...sum, ...part } : (part ?? sum)))
    return typeof value === 'string' ? value : JSON.stringify(value)
  }

  function rowsOf(world: World, code = '') {
    const dataValues = textOf(world, code)
    return dataValues === undefined ? [] : [{ dataValues }]
  }

  return serve(
    {
      '/meta-data/list': (body, { world }) => paged(body, rowsOf(world, body.query?.dataCode)),
      '/meta-data/array/get': ({ code }, { world }) => ({
        data: parseJson(textOf(world, code) ?? '') as string[] | undefined,
      }),
      '/meta-data/get': ({ code }, { world }) => ({ data: rowsOf(world, code)[0] }),
    },
    {
      title: '平台配置',
      open: ['/meta-data/list', '/meta-data/get'],
      controls: {
        setMetaData: control(
          '修改一项配置（JSON 或文字）',
          { code: 'PlatformCommonData', value: '{"kycControl":true}' },
          ({ code, value }, world) => setMetaData(world, code, parseJson(value) ?? value),
        ),
        removeMetaData: control('删除一项配置', { code: 'captchaSetting' }, ({ code }, world) => {
          changedIn(world).set(code, undefined)
        }),
      },
      routes(app, world) {
        app.get('/api/tavio/meta-data/value/:code', (http) => {
          const markup = textOf(world, http.req.param('code'))
          if (markup === undefined) return http.notFound()
          return http.html(htmlPage(/<h1>(.*?)<\/h1>/.exec(markup)?.[1] ?? '', markup))
        })
      },
    },
  )
}
