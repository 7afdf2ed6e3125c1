// Reads from the app's types which fields of each reply are optional, and which query names each route has.
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import type { Symbol as Member, Type } from 'typescript'
import { isRecord } from '@/common/json'

/**
 * The fields of a type in the app. Types can be recursive, so `shape` and `each` are positions in the list of shapes.
 */
interface Shape {
  fields: Record<string, { optional: boolean; shape: number }>
  /** The shape of a list's rows, or of a map's values, as a position in the list of shapes. */
  each?: number
}

interface Declared {
  shapes: Shape[]
  replies: Record<string, number>
  queryNames: Record<string, string[]>
}

async function readTypes(): Promise<Declared> {
  const { default: ts } = await import('typescript')
  const config = ts.parseJsonConfigFileContent(
    ts.readConfigFile('tsconfig.json', ts.sys.readFile).config,
    ts.sys,
    '.',
  )
  const declaring = config.fileNames.filter(
    (file) => file.startsWith('src/') && /interface Endpoints|pageTable = /.test(readFileSync(file, 'utf8')),
  )
  const program = ts.createProgram(declaring, { ...config.options, types: [] })
  const checker = program.getTypeChecker()

  function exported(file: string, name: string) {
    const source = program.getSourceFile(file)
    const module = source && checker.getSymbolAtLocation(source)
    const symbol = module && checker.tryGetMemberInModuleExports(name, module)
    if (!symbol) throw new Error(`${file} does not export ${name}`)
    return symbol
  }
  const typeOf = (member?: Member) => (member ? checker.getTypeOfSymbol(member) : checker.getUnknownType())
  const variantsOf = (type: Type) => (type.isUnion() ? type.types : [type])

  const shapes: Shape[] = []
  const known = new Map<Type, number>()
  function shapeOf(type: Type): number {
    const seen = known.get(type)
    if (seen !== undefined) return seen
    const shape: Shape = { fields: {} }
    const place = shapes.push(shape) - 1
    known.set(type, place)
    for (const variant of variantsOf(type)) {
      if (!(variant.flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection))) continue
      const each = variant.getNumberIndexType() ?? variant.getStringIndexType()
      if (each) shape.each ??= shapeOf(each)
      if (checker.isArrayLikeType(variant)) continue
      for (const member of variant.getProperties()) {
        // A field of a union is optional unless one of the variants requires it.
        const optional =
          !!(member.flags & ts.SymbolFlags.Optional) && shape.fields[member.name]?.optional !== false
        shape.fields[member.name] = { optional, shape: shapeOf(typeOf(member)) }
      }
    }
    return place
  }

  const calls = checker
    .getDeclaredTypeOfSymbol(exported('src/common/server/endpoints.ts', 'Endpoints'))
    .getProperties()
  const routes = typeOf(exported('src/urls/pageTable.ts', 'pageTable')).getProperties()
  const textsOf = (type: Type) =>
    variantsOf(type).flatMap((text) => (text.isStringLiteral() ? text.value : []))
  return {
    shapes,
    replies: Object.fromEntries(
      calls.map((call) => [call.name, shapeOf(typeOf(typeOf(call).getProperty('reply')))]),
    ),
    queryNames: Object.fromEntries(
      routes.map((route) => [route.name, textsOf(typeOf(typeOf(route).getProperty('query')))]),
    ),
  }
}

/**
 * The fields of each reply and the query names of each route. Reading them from the types takes seconds, so they are
 * cached beside the build.
 */
export async function declared(): Promise<Declared> {
  const file = `${process.env.APP_DIR}.json`
  if (!existsSync(file)) {
    writeFileSync(`${file}-${process.pid}`, JSON.stringify(await readTypes()))
    renameSync(`${file}-${process.pid}`, file)
  }
  return JSON.parse(readFileSync(file, 'utf8')) as Declared
}

/** Makes a function that removes optional fields from a reply. `drops` chooses them by name. */
export async function thinning(drops: (name: string) => boolean) {
  const { shapes, replies } = await declared()
  function thin(value: unknown, place?: number): unknown {
    const shape = shapes[place ?? -1]
    if (!shape) return value
    if (Array.isArray(value)) return value.map((row) => thin(row, shape.each))
    if (!isRecord(value)) return value
    const kept = Object.entries(value).filter(([name]) => !(shape.fields[name]?.optional && drops(name)))
    return Object.fromEntries(
      kept.map(([name, field]) => [name, thin(field, shape.fields[name]?.shape ?? shape.each)]),
    )
  }
  return (reply: unknown, path: string) => thin(reply, replies[path])
}
