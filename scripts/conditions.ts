// Reports conditions that are always true: `if (reply)` in place of `if (reply.success)` takes a refusal for a success,
// since its reply is an object, too. Also reports promises that nobody awaits, because the code after them runs even if
// they fail. The linter can check both, but takes four times as long.
import { relative, resolve } from 'node:path'
import ts from 'typescript'
import { parse } from 'vue/compiler-sfc'

const SOURCE = resolve('src')
const COMPONENT = /\.vue\.ts$/

/** A component's script, with everything else blank, so that each line keeps its number. */
function scriptOf(component: string) {
  const { script, scriptSetup } = parse(component, { sourceMap: false }).descriptor
  const blocks = [script, scriptSetup].flatMap((block) => block ?? [])
  const isScript = (at: number) => blocks.some(({ loc }) => at >= loc.start.offset && at < loc.end.offset)
  return component.replace(/[^\n]/g, (letter, at) => (isScript(at) ? letter : ' '))
}

/** The compiler's view of the files: `Page.vue` appears as `Page.vue.ts`. */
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

/** The last part of `a && reply`, which decides the type of the whole. The first part is checked separately. */
function lastPart(condition: ts.Expression): ts.Expression {
  if (ts.isParenthesizedExpression(condition)) return lastPart(condition.expression)
  return ts.isBinaryExpression(condition) && isAnd(condition) ? lastPart(condition.right) : condition
}

/** Whether a value is a promise, or may be one, as after `?.()`. */
const isPromise = (type: ts.Type): boolean =>
  type.isUnion() ? type.types.some(isPromise) : !!type.getProperty('then')

/** Whether a promise is stored, or its failure is handled by `.catch(…)` or a `.then` with two functions. */
function isSeenTo(node: ts.Expression) {
  if (ts.isBinaryExpression(node) && node.operatorToken.kind === ts.SyntaxKind.EqualsToken) return true
  if (!ts.isCallExpression(node) || !ts.isPropertyAccessExpression(node.expression)) return false
  const { text } = node.expression.name
  return text === 'catch' || (text === 'then' && node.arguments.length === 2)
}

const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile)
const { options } = ts.parseJsonConfigFileContent(config, ts.sys, resolve('.'))
const files = ts.sys.readDirectory(SOURCE, ['.ts', '.vue']).map((name) => name.replace(/\.vue$/, '.vue.ts'))
const program = ts.createProgram(files, options, hostOf(options))
const checker = program.getTypeChecker()

function name(node: ts.Expression, fault: string) {
  const file = node.getSourceFile()
  const { line } = file.getLineAndCharacterOfPosition(node.getStart())
  const place = `${relative('.', file.fileName).replace(COMPONENT, '.vue')}:${line + 1}`
  console.log(`${place}: ${node.getText().split('\n')[0]} ${fault}`)
  process.exitCode = 1
}

function checkCondition(condition: ts.Expression) {
  // Skips `import.meta.env`, which may be missing outside the browser.
  if (condition.getText().startsWith('import.meta') || !isObject(checker.getTypeAtLocation(condition))) return
  name(condition, 'is an object, and so always true. For a reply: `.success`.')
}

function checkStatement({ expression }: ts.ExpressionStatement) {
  if (isSeenTo(expression) || !isPromise(checker.getTypeAtLocation(expression))) return
  name(expression, 'is a promise that nobody awaits. If that is meant: `void`.')
}

/** `forEach` ignores what its callback returns, so a promise from the callback is never awaited. */
function checkEach({ expression, arguments: [each] }: ts.CallExpression) {
  if (!each || !ts.isPropertyAccessExpression(expression) || expression.name.text !== 'forEach') return
  const given = checker.getTypeAtLocation(each).getCallSignatures()
  if (given.some((one) => isPromise(one.getReturnType())))
    name(each, 'gives promises that `forEach` does not await. If that is meant: `void`.')
}

for (const file of program.getSourceFiles()) {
  if (!file.fileName.startsWith(SOURCE)) continue
  ts.forEachChild(file, function visit(node) {
    const condition = conditionIn(node)
    if (condition) checkCondition(lastPart(condition))
    if (ts.isExpressionStatement(node)) checkStatement(node)
    if (ts.isCallExpression(node)) checkEach(node)
    ts.forEachChild(node, visit)
  })
}
