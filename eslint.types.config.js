// What only the types can tell. It takes minutes, so `npm run lint` leaves it out.
import vue from 'eslint-plugin-vue'
import { defineConfig } from 'eslint/config'
import ts from 'typescript-eslint'
import { TypeFlags } from 'typescript'

const isObject = (type) =>
  type.isUnion()
    ? type.types.every(isObject)
    : type.isIntersection()
      ? type.types.some(isObject)
      : (type.flags & TypeFlags.Object) !== 0

/** `if (reply)` for `if (reply.success)` reports a refusal as done: a refused reply is an object too. */
const alwaysTrue = {
  create(context) {
    const services = context.sourceCode.parserServices
    function check(node) {
      // `a && reply` is as true as its last part; the first one is looked at by itself.
      if (node.type === 'LogicalExpression' && node.operator === '&&') return check(node.right)
      if (node.object?.type === 'MetaProperty') return
      if (isObject(services.getTypeAtLocation(node)))
        context.report({
          node,
          message: 'This is always an object, and so always true. For a reply: `.success`.',
        })
    }
    return {
      'IfStatement, ConditionalExpression': ({ test }) => check(test),
      'UnaryExpression[operator="!"]': ({ argument }) => check(argument),
      'LogicalExpression[operator="&&"]': ({ left }) => check(left),
    }
  },
}

export default defineConfig(
  vue.configs['flat/base'],
  {
    files: ['**/*.ts', '**/*.vue'],
    languageOptions: {
      parserOptions: { parser: ts.parser, projectService: true, extraFileExtensions: ['.vue'] },
    },
    linterOptions: { reportUnusedDisableDirectives: 'off' },
    plugins: { types: { rules: { 'always-true': alwaysTrue } } },
    rules: { 'types/always-true': 'error' },
  },
  { files: ['**/*.ts'], languageOptions: { parser: ts.parser } },
)
