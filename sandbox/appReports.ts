import { serve } from './serve'
import { newId, table } from './world'

const POINTS_PER_SHARE = 5

const installationsIn = table(() => new Map<string, string[]>())
const activeTimesIn = table(() => new Map<string, number>())
/** How often each share was visited, by its key. */
const sharesIn = table(() => new Map<string, number>())

/** What the app reports about itself. Tests read the reports with `sandbox.received`. */
export const appReports = serve(
  {
    '/actions/app-setting/get': () => ({}),
    '/data/tracking/addPhysicianRegisterRecord': ({ model }, { world }) => {
      const trackingId = model.trackingId || newId(world, 'installation')
      installationsIn(world).set(trackingId, [
        ...(installationsIn(world).get(trackingId) ?? []),
        model.eventType,
      ])
      return { trackingId }
    },
    '/data/tracking/addPhysicianPullNewRecord': () => ({}),
    '/physician/updateActiveTime': (_, { world, user }) => {
      activeTimesIn(world).set(user.id, Date.now())
      return {}
    },
    '/paas/knowledge/learn_record/get': (record) => ({ data: record }),
    '/paas/share/add': ({ model }, { world, user: { physician } }) => {
      sharesIn(world).set(model.shareKey, 0)
      if (!physician) return {}
      physician.prizeAmount = (physician.prizeAmount ?? 0) + POINTS_PER_SHARE
      return { data: { alreadyPoint: POINTS_PER_SHARE } }
    },
    '/paas/share/visit/add': ({ model: { shareKey } }, { world }) => {
      sharesIn(world).set(shareKey, (sharesIn(world).get(shareKey) ?? 0) + 1)
      return {}
    },
    '/paas/notice/template/app/template_id/get': ({ noticeTemplateTypeList }) => ({
      data: noticeTemplateTypeList.map((type) => `template-${type}`),
    }),
  },
  {
    open: [
      '/actions/app-setting/get',
      '/data/tracking/addPhysicianRegisterRecord',
      '/data/tracking/addPhysicianPullNewRecord',
      '/paas/share/visit/add',
    ],
  },
)
