import { buildForTests } from '../../scripts/build'

export default async function setup() {
  process.env.APP_DIR ??= await buildForTests({
    VITE_ANALYTICS_URL: '/analytics',
    VITE_DEVELOPER_SCREENS: 'true',
  })
}
