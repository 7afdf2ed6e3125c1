import { prescriptionsIn } from './seed/prescriptions'
import { found, serve } from './serve'

export const prescriptions = serve({
  '/prescription/get': ({ id }, { world }) => ({ data: found(prescriptionsIn(world), id) }),
})
