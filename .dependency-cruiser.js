/** From the top down: a layer may import those after it. */
const LAYERS = [
  'app',
  'features',
  'components',
  'composables',
  'store',
  'urls',
  'common',
  'runtime',
  'platform',
  'styles',
  'static',
]

/** From the lowest up: a feature may import those before it. */
const FEATURES = [
  'viewers',
  'sign-in',
  'doctors',
  'teams',
  'patients',
  'team-statistics',
  'articles',
  'answers',
  'forms',
  'warnings',
  'records',
  'plans',
  'transfers',
  'patient-picker',
  'patient-detail',
  'prescriptions',
  'orders',
  'bills',
  'chat',
  'messages',
  'search',
  'broadcasts',
  'meetings',
  'video-meeting',
  'case-files',
  'home',
  'profile',
  'data-manager',
  'recruitment',
  'research-assistant',
  'reception',
  'orvena',
  'year-end-report',
  'account',
]

const anyOf = (names) => `(${names.join('|')})`
const forbid = (name, from, to) => ({ name, severity: 'error', from, to })
const AT_RUN_TIME = { dependencyTypesNot: ['type-only', 'type-import'] }

export default {
  forbidden: [
    forbid('no-circles', {}, { circular: true, viaOnly: AT_RUN_TIME }),
    ...LAYERS.slice(1).map((layer, index) =>
      forbid(
        `${layer}-imports-only-lower-layers`,
        { path: `^src/${layer}/`, pathNot: '\\.test\\.ts$' },
        { path: `^src/${anyOf(LAYERS.slice(0, index + 1))}/` },
      ),
    ),
    ...FEATURES.map((feature, index) =>
      forbid(
        `${feature}-imports-only-lower-features`,
        { path: `^src/features/${feature}/` },
        { path: '^src/features/', pathNot: `^src/features/${anyOf(FEATURES.slice(0, index + 1))}/` },
      ),
    ),
    forbid('feature-needs-a-place-in-the-order', { path: `^src/features/(?!${anyOf(FEATURES)}/)` }, {}),
    forbid(
      'pages-are-reached-by-route',
      { path: '^src/features/([^/]+)/' },
      { path: '^src/features/[^/]+/(pages/|older/.+Page|routes\\.ts)', pathNot: '^src/features/$1/' },
    ),
    forbid('unused-files-stay-unused', { pathNot: '/unused/|\\.test\\.ts$' }, { path: '/unused/' }),
    forbid(
      'only-platform-uses-the-shell',
      { path: '^src/(?!platform/)' },
      { path: 'node_modules/@capacitor' },
    ),
    forbid('sandbox-takes-only-types-from-the-app', { path: '^sandbox/' }, { path: '^src/', ...AT_RUN_TIME }),
    forbid('app-holds-no-sandbox-or-test-code', { path: '^src/' }, { path: '^(sandbox|e2e|bench|scripts)/' }),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.json' },
    skipAnalysisNotInRules: true,
  },
}
