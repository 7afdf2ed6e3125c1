import { serve } from './serve'
import { newId } from './world'

const POINTS_PER_SHARE = 5

/** The calls with which the app reports on its own use. Tests read them with `sandbox.received`. */
export const appReports = serve(
  {
    '/actions/app-setting/get': () => ({}),
    '/data/tracking/addPhysicianRegisterRecord': ({ model }, { world }) => ({
      trackingId: model.trackingId || newId(world, 'installation'),
    }),
    '/data/tracking/addPhysicianPullNewRecord': () => ({}),
    '/physician/updateActiveTime': () => ({}),
    '/paas/knowledge/learn_record/get': (record) => ({ data: record }),
    '/paas/share/add': (_, { user: { physician } }) => {
      if (!physician) return {}
      physician.prizeAmount = (physician.prizeAmount ?? 0) + POINTS_PER_SHARE
      return { data: { alreadyPoint: POINTS_PER_SHARE } }
    },
    '/paas/share/visit/add': () => ({}),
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
