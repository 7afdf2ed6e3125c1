// Names conditions that always hold: `if (reply)` for `if (reply.success)` reports a refusal as done, since a refused
// reply is an object too. Only the types can tell. The linter's own way to them takes four times as long.
import { relative, resolve } from 'node:path'
import { parse } from 'vue/compiler-sfc'
import ts from 'typescript'

const SOURCE = resolve('src')
const COMPONENT = /\.vue\.ts$/

/** A component's script, with everything else blank, so that each line keeps its number. */
function scriptOf(component: string) {
  const { script, scriptSetup } = parse(component, { sourceMap: false }).descriptor
  const blocks = [script, scriptSetup].flatMap((block) => block ?? [])
  const isScript = (at: number) => blocks.some(({ loc }) => at >= loc.start.offset && at < loc.end.offset)
  return component.replace(/[^\n]/g, (letter, at) => (isScript(at) ? letter : ' '))
}

/** To the compiler, `Page.vue` is a file `Page.vue.ts`. */
function hostOf(options: ts.CompilerOptions) {
  const host = ts.createCompilerHost(options)
  const { fileExists, readFile } = host
  host.fileExists = (name) => fileExists(name.replace(COMPONENT, '.vue'))
  host.readFile = (name) =>
    COMPONENT.test(name) ? scriptOf(readFile(name.replace(COMPONENT, '.vue')) ?? '') : readFile(name)
  return host
}

function isObject(type: ts.Type): boolean {
  if (type.isUnion()) return type.types.every(isObject)
  if (type.isIntersection()) return type.types.some(isObject)
  return (type.flags & ts.TypeFlags.Object) !== 0
}

const isAnd = (node: ts.Node) =>
  ts.isBinaryExpression(node) && node.operatorToken.kind === ts.SyntaxKind.AmpersandAmpersandToken

function conditionIn(node: ts.Node) {
  if (ts.isIfStatement(node)) return node.expression
  if (ts.isConditionalExpression(node)) return node.condition
  if (ts.isPrefixUnaryExpression(node) && node.operator === ts.SyntaxKind.ExclamationToken)
    return node.operand
  if (ts.isBinaryExpression(node) && isAnd(node)) return node.left
}

/** `a && reply` is as true as its last part; the first one is looked at by itself. */
function lastPart(condition: ts.Expression): ts.Expression {
  if (ts.isParenthesizedExpression(condition)) return lastPart(condition.expression)
  return ts.isBinaryExpression(condition) && isAnd(condition) ? lastPart(condition.right) : condition
}

const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile)
const { options } = ts.parseJsonConfigFileContent(config, ts.sys, resolve('.'))
const files = ts.sys.readDirectory(SOURCE, ['.ts', '.vue']).map((name) => name.replace(/\.vue$/, '.vue.ts'))
const program = ts.createProgram(files, options, hostOf(options))
const checker = program.getTypeChecker()

function check(file: ts.SourceFile, condition: ts.Expression) {
  // Outside the browser, `import.meta.env` may be missing.
  if (condition.getText().startsWith('import.meta') || !isObject(checker.getTypeAtLocation(condition))) return
  const { line } = file.getLineAndCharacterOfPosition(condition.getStart())
  const place = `${relative('.', file.fileName).replace(COMPONENT, '.vue')}:${line + 1}`
  console.log(`${place}: ${condition.getText()} is an object, and so always true. For a reply: \`.success\`.`)
  process.exitCode = 1
}

for (const file of program.getSourceFiles()) {
  if (!file.fileName.startsWith(SOURCE)) continue
  ts.forEachChild(file, function visit(node) {
    const condition = conditionIn(node)
    if (condition) check(file, lastPart(condition))
    ts.forEachChild(node, visit)
  })
}
