import type { Feedback } from '@/features/account/api'
import { platformRolesIn } from './seed/users'
import { refuse, serve } from './serve'
import { table } from './world'

export const appFeedbackIn = table((): (Feedback & { userId: string })[] => [])

export const account = serve({
  '/user/changePlatformRole': ({ platformRole }, { world, user }) => {
    if (!user.physician?.platformRoleObj?.includes(platformRole)) refuse(-403, '您没有该平台的权限')
    platformRolesIn(world).set(user.id, platformRole)
    return {}
  },

  '/physicianTemp/personal': ({ headPic, intro, specialty }, { user }) => {
    user.headPic = headPic || undefined
    user.physician = { ...user.physician, intro, specialty }
    return {}
  },

  '/feedback/add': ({ content, attchmentObj }, { world, user }) => {
    if (!content.trim()) refuse(-400, '反馈内容不能为空')
    appFeedbackIn(world).push({ userId: user.id, content, attchmentObj })
    return {}
  },
})
