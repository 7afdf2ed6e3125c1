import type { Call } from '@/common/endpoints'
import type { PlatformRole } from '@/common/user'

declare module '@/common/endpoints' {
  interface Endpoints {
    '/user/changePlatformRole': Call<{ platformRole: PlatformRole }>
  }
}
