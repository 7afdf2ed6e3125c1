import js from '@eslint/js'
import vue from 'eslint-plugin-vue'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript-eslint'

const STORAGE = { names: ['localStorage', 'sessionStorage', 'indexedDB'], message: 'Use common/storage.' }
const NETWORK = {
  names: ['fetch', 'XMLHttpRequest', 'WebSocket', 'EventSource'],
  message: 'Only common/ and platform/ touch the network.',
}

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

const OWN_TEAM = {
  '@typescript-eslint/no-restricted-imports': [
    'error',
    {
      name: '@/common/signIn',
      importNames: ['getTeamId'],
      message: 'That is what the filters chose. Use useTeam().',
    },
  ],
}
/** They filter by the chosen team, choose it, or report which one it is. */
const CHOSEN_TEAM = [
  'account/pages/MyPage.vue',
  'case-files/pages/PatientChoicePage.vue',
  'messages/centre/rowActions.ts',
  'patients/list/useTabFilter.ts',
  'plans/pages/PlanListPage.vue',
  'team-statistics/**',
  'teams/components/TeamSelect.vue',
  'teams/list/TeamGroupSelect.vue',
  'teams/useTeamFilter.ts',
].map((file) => `src/features/${file}`)

/** Forbids globals by their bare name and as members of the window. */
function forbid(...groups) {
  const globals = groups.flatMap(({ names, message }) => names.map((name) => ({ name, message })))
  const members = globals.flatMap(({ name, message }) =>
    ['window', 'globalThis'].map((object) => ({ object, property: name, message })),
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
      'vue/multi-word-component-names': 'off',
      'vue/no-v-html': 'error',
      'vue/require-explicit-emits': 'error',
    },
  },
  {
    rules: {
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-undef': 'off',
      'no-irregular-whitespace': ['error', { skipTemplates: true, skipRegExps: true }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'CatchClause > BlockStatement[body.length=0]',
          message: 'Handle the failure or report it.',
        },
      ],
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'always' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
    },
  },
  { files: ['src/**'], ignores: ['src/platform/**', '**/*.test.ts'], rules: forbid(STORAGE, NETWORK) },
  { files: ['src/common/**'], ignores: ['**/*.test.ts'], rules: forbid(STORAGE) },
  { files: ['src/features/**'], ignores: ['**/*.test.ts'], rules: PAGE_MOVES },
  { files: ['src/features/**'], ignores: ['**/*.test.ts', ...CHOSEN_TEAM], rules: OWN_TEAM },
  { files: ['src/components/MarkupView.vue'], rules: { 'vue/no-v-html': 'off' } },
)
