import js from '@eslint/js'
import perfectionist from 'eslint-plugin-perfectionist'
import vue from 'eslint-plugin-vue'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript-eslint'

/** The types know them for the tests' sake. */
const NODE = {
  names: ['process', 'Buffer', 'global', 'require', 'setImmediate', '__dirname'],
  message: 'Only Node has this: on a phone it throws.',
}
const STORAGE = { names: ['localStorage', 'sessionStorage', 'indexedDB'], message: 'Use common/storage.' }
const NETWORK = {
  names: ['fetch', 'XMLHttpRequest', 'WebSocket', 'EventSource'],
  message: 'Only common/ and platform/ touch the network.',
}
const LISTENERS = {
  names: ['addEventListener'],
  message: 'It would outlive the page. Use useEventListener() of @vueuse/core.',
}

const READ_ONCE =
  'This is read only once, and goes on meaning the first plan or patient when the parent shows another. ' +
  'Read the prop where it is used, or in a computed(). If the parent has a `:key` for it, use fixedProp().'
const { messages } = vue.rules['no-setup-props-reactivity-loss'].meta
Object.assign(messages, { getProperty: READ_ONCE, destructuring: READ_ONCE })

// They act on whatever page is on top by then: after a wait, another one.
const MOVES = {
  '@/runtime/navigation': [
    'openPage',
    'openPicker',
    'replacePage',
    'relaunch',
    'switchTab',
    'goBack',
    'closePage',
  ],
  '@/runtime/dialog': ['showModal', 'showActionSheet'],
}
const PAGE_MOVES = {
  'no-restricted-imports': [
    'error',
    {
      paths: Object.entries(MOVES).map(([name, importNames]) => ({
        name,
        importNames,
        message: 'Use useScreen().',
      })),
    },
  ],
}

const EMPTY_CATCH = {
  selector: 'CatchClause > BlockStatement[body.length=0]',
  message: 'Handle the failure or report it.',
}

/** Not the keys of the typed map, which declare the calls. */
const PLAN_DELETION = {
  selector: ':not(TSPropertySignature) > Literal[value=/^.management-plan(.patient)?.delete(-plan)?$/]',
  message: 'Use plans/deletion.ts: it asks first, and keeps a plan that is being carried out.',
}

/** Written by habit, and wrong on some phone, line or page. */
const SLIPS = [
  {
    selector: 'ExpressionStatement > AwaitExpression > CallExpression[callee.name=/^(request|write)$/]',
    message: 'Nobody reads this reply, and a refused one comes like any other: test its `success`.',
  },
  {
    selector: 'Identifier[name="setInterval"]',
    message: 'It would outlive the page. Use useIntervalFn() of @vueuse/core.',
  },
  {
    selector: 'CallExpression[callee.name="dayjs"][arguments.length=0]',
    message: 'The phone may be in another time zone. Use hospitalTime() of common/dates.',
  },
  {
    selector: 'Identifier[name=/^parse(Int|Float)$/]',
    message: 'It takes "1,5" for 1. Use Number(), and readResult() for a result.',
  },
  {
    selector:
      ':function[async=true] CallExpression[callee.name=/^(msg|showSuccess)$/] Literal[value=/^(?!复制|拷贝).*成功/]',
    message:
      'Another patient’s page may show by now, and would seem to be meant. Use `tellDone` of useScreen().',
  },
]
const IN_FEATURES = [EMPTY_CATCH, PLAN_DELETION, ...SLIPS]

/** The browser's own limit drops the end of what is pasted, composed or dictated. */
const CUT_TEXT = 'It cuts what is typed. Give a CountedField or TextInput its `limit`.'
const WHOLE_TEXTS = {
  'vue/no-restricted-static-attribute': ['error', { key: 'maxlength', message: CUT_TEXT }],
  'vue/no-restricted-v-bind': ['error', { argument: 'maxlength', message: CUT_TEXT }],
}

const ONE_PAGE = {
  selector: 'VForExpression MemberExpression[property.name="rows"]',
  message: 'It shows the first page only. Use PagedList.',
}
/** They come in one piece, or a PagedList around or below them loads the next. */
const SHOWING_ALL = [
  'broadcasts/pages/AnnouncementPage.vue',
  'doctors/pages/HospitalSearchPage.vue',
  'home/pages/ResearchNewsPage.vue',
  'patients/groups-and-tags/GroupFilter.vue',
  'patients/pages/TagsPage.vue',
].map((file) => `src/features/${file}`)

const NOT_THE_CHOSEN_TEAM = 'The chosen team is the doctor’s. A page has its own: useTeam().'
const OWN_TEAM = {
  '@typescript-eslint/no-restricted-imports': [
    'error',
    { name: '@/store/chosenTeam', message: NOT_THE_CHOSEN_TEAM },
  ],
  'no-restricted-syntax': [
    'error',
    ...IN_FEATURES,
    { selector: 'Identifier[name=/^(SET|CLEAR)TEAMID$/]', message: NOT_THE_CHOSEN_TEAM },
    {
      selector: 'CallExpression[callee.object.name="storage"] > Literal[value="teamId"]',
      message: NOT_THE_CHOSEN_TEAM,
    },
  ],
}
/** The filters, the taps that lead to the list of a named team, and where the team's end is noticed. */
const CHOSEN_TEAM = [
  'account/pages/MyPage.vue',
  'messages/pages/TeamSummaryPage.vue',
  'patients/list/useTabFilter.ts',
  'plans/pages/PlanEditPage.vue',
  'teams/useTeamFilter.ts',
].map((file) => `src/features/${file}`)

/** Packages come first, the files of the same folder last. */
const IMPORT_ORDER = {
  groups: ['builtin', 'external', 'icons', 'internal', 'parent', 'sibling'],
  customGroups: [{ groupName: 'icons', elementNamePattern: '^~icons/' }],
  newlinesBetween: 0,
}

/** Forbids globals by their bare name and as members of the window or the document. */
function forbid(...groups) {
  const globals = groups.flatMap(({ names, message }) => names.map((name) => ({ name, message })))
  const members = globals.flatMap(({ name, message }) =>
    ['window', 'globalThis', 'document'].map((object) => ({ object, property: name, message })),
  )
  return { 'no-restricted-globals': ['error', ...globals], 'no-restricted-properties': ['error', ...members] }
}

// No rule here needs types: `npm run types` has those, and linting stays fast.
export default defineConfig(
  globalIgnores(['dist', 'dist-*', '.cache', 'android', 'ios', 'public', 'test-results']),
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/essential'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
    rules: {
      ...ts.configs.eslintRecommended.rules,
      // It cannot see what the template reads.
      'no-useless-assignment': 'off',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/component-api-style': ['error', ['script-setup']],
      'vue/html-button-has-type': 'error',
      'vue/multi-word-component-names': 'off',
      'vue/no-setup-props-reactivity-loss': 'error',
      'vue/no-restricted-syntax': ['error', ONE_PAGE],
      'vue/no-v-html': 'error',
      ...WHOLE_TEXTS,
      'vue/require-explicit-emits': 'error',
    },
  },
  {
    plugins: { perfectionist },
    rules: {
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-undef': 'off',
      'no-irregular-whitespace': ['error', { skipTemplates: true, skipRegExps: true }],
      'no-restricted-syntax': ['error', EMPTY_CATCH],
      'perfectionist/sort-imports': ['error', IMPORT_ORDER],
      '@typescript-eslint/no-import-type-side-effects': 'error',
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'always' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
    },
  },
  { files: ['src/**'], ignores: ['src/platform/**', '**/*.test.ts'], rules: forbid(NODE, STORAGE, NETWORK) },
  { files: ['src/platform/**'], ignores: ['**/*.test.ts'], rules: forbid(NODE) },
  { files: ['src/common/**'], ignores: ['**/*.test.ts'], rules: forbid(NODE, STORAGE) },
  {
    files: ['src/features/**', 'src/components/**', 'src/composables/**'],
    ignores: ['**/*.test.ts'],
    rules: forbid(NODE, STORAGE, NETWORK, LISTENERS),
  },
  { files: ['src/**'], rules: { 'no-restricted-syntax': ['error', EMPTY_CATCH, PLAN_DELETION] } },
  {
    files: ['src/features/**'],
    ignores: ['**/*.test.ts'],
    rules: { ...PAGE_MOVES, 'no-restricted-syntax': ['error', ...IN_FEATURES] },
  },
  { files: ['src/features/**'], ignores: ['**/*.test.ts', ...CHOSEN_TEAM], rules: OWN_TEAM },
  {
    files: ['src/features/plans/deletion.ts'],
    rules: { 'no-restricted-syntax': ['error', EMPTY_CATCH, ...SLIPS] },
  },
  { files: ['src/components/MarkupView.vue'], rules: { 'vue/no-v-html': 'off' } },
  { files: SHOWING_ALL, rules: { 'vue/no-restricted-syntax': 'off' } },
)
