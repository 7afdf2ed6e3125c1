import { buildForTests } from '../../scripts/build'

/** Builds the app before the first journey, unless a build is given. */
export default async function setup() {
  process.env.APP_DIR ??= await buildForTests({
    VITE_ANALYTICS_URL: '/analytics',
    VITE_DEVELOPER_SCREENS: 'true',
  })
}
