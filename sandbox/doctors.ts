import { isDeepStrictEqual } from 'node:util'
import type { UserInfo } from '@/common/user'
import { escapeHtml, htmlPage } from './engine/html'
import {
  CARE_SITES,
  certifiedFields,
  DEPARTMENT_TREE,
  invitationActivityIn,
  olderRecordsIn,
  submissionsIn,
  TITLES,
} from './seed/doctors'
import { qrCode } from './seed/pictures'
import { certificationMessage, raiseMessage } from './seed/systemMessages'
import { cardCodes, FILED, userOf, usersIn } from './seed/users'
import { control, requireRow, matches, paged, refuse, serve } from './serve'
import { newId, type World } from './world'

const openSubmission = (world: World, user: UserInfo) =>
  submissionsIn(world).get(user.id) ?? refuse(-404, '没有待审核的认证申请')

/** Whether a certified doctor has not been filed (备案) yet. The next submission then also applies for the filing. */
const awaitsFiling = ({ physician }: UserInfo) =>
  !!physician?.isAudited && !physician.isRecorded && physician.role === 'Doctor'

function approve(world: World, user: UserInfo) {
  const { fields } = openSubmission(world, user)
  const isFiling = awaitsFiling(user)
  submissionsIn(world).delete(user.id)
  user.role = fields.role
  user.physician = {
    ...user.physician,
    ...fields,
    ...cardCodes(world, user),
    isAudited: true,
    auditStatus: 'Audited',
    ...(isFiling && FILED),
    tempStatus: 'Approval',
    tempAuditRemark: undefined,
  }
  raiseMessage(world, user.id, certificationMessage(isFiling ? 'PhysicianFiling' : 'PhysicianAudited'))
}

function reject(world: World, user: UserInfo, reason: string) {
  openSubmission(world, user).refusalSeen = false
  user.physician = { ...user.physician, tempStatus: 'Refused', tempAuditRemark: reason }
  raiseMessage(world, user.id, certificationMessage('PhysicianAuditReject', reason))
}

/** The web page that the code on a doctor's business card opens. */
function followPage({ inviteCode }: Record<string, string>, world: World) {
  const doctor = usersIn(world).find(({ physician }) => inviteCode && physician?.inviteCode === inviteCode)
  if (!doctor) return htmlPage('医生名片', '<h1>没有找到这位医生</h1>')
  const { name = '', careSiteName = '', departmentName = '' } = doctor.physician ?? {}
  return htmlPage(
    '医生名片',
    `<h1>${escapeHtml(name)}</h1>
<p>${escapeHtml(`${careSiteName} ${departmentName}`)}</p>
<p>患者扫码后在患者端向这位医生报到。沙箱没有患者端，本页不会提交报到。</p>`,
  )
}

function invitationLink(world: World, { physician }: UserInfo) {
  const query = new URLSearchParams({
    invitationCode: physician?.invitationCode ?? '',
    qrCodeId: physician?.qrCodeId ?? '',
    sendType: 'Pictures',
  })
  return `${world.origin}/#/pages/patient-laxin/invite/landing?${query}`
}

function updateOlderRecord(world: World, model: { id?: string }) {
  Object.assign(requireRow(olderRecordsIn(world), model.id), model)
  return {}
}

export const doctors = serve(
  {
    '/physicianTemp/myCertification': ({ type }, { world, user }) => {
      const submission = submissionsIn(world).get(user.id)
      if (!submission || (type === 'My' && user.physician?.isAudited)) return { data: user }
      submission.refusalSeen = user.physician?.tempStatus === 'Refused'
      return { data: { ...user, physician: { ...user.physician, ...submission.fields } } }
    },

    '/physicianTemp/certification': ({ model }, { world, user }) => {
      const { physician } = user
      if (physician?.tempStatus === 'Wait') refuse(-1100, '您已有一条正在审核的资料更新')
      const fields = certifiedFields(model)
      if (!fields.role || !fields.name || !fields.careSiteName) refuse(-1101, '认证资料不完整')
      const latest =
        submissionsIn(world).get(user.id)?.fields ?? (physician?.isAudited && certifiedFields(physician))
      if (isDeepStrictEqual(fields, latest) && !awaitsFiling(user)) return { data: null }

      submissionsIn(world).set(user.id, { fields })
      user.physician = {
        id: `physician-${user.id}`,
        isAudited: false,
        platformRoleObj: ['PatientManage'],
        ...physician,
        // The data of a certified doctor stay as they are until the change is approved too.
        ...(!physician?.isAudited && fields),
        tempStatus: 'Wait',
        tempAuditRemark: undefined,
      }
      return { data: user }
    },

    '/physicianTemp/certificationCancel': ({ id }, { world, user }) => {
      const physician = requireRow(user.physician ? [user.physician] : [], id)
      if (physician.tempStatus === 'Approval') refuse(-300, '当前申请已审核通过')
      const { refusalSeen } = openSubmission(world, user)
      if (physician.tempStatus === 'Refused' && !refusalSeen) refuse(-400, '当前申请已被拒绝')
      submissionsIn(world).delete(user.id)
      physician.tempStatus = physician.isAudited ? 'Approval' : undefined
      physician.tempAuditRemark = undefined
      return {}
    },

    '/careSite/list': (body) =>
      paged(
        body,
        CARE_SITES.filter(({ orgName }) => matches(body.query?.orgName, orgName)),
      ),

    '/physician/get': ({ id }, { world }) => {
      const { phoneNo, ...record } = requireRow(olderRecordsIn(world), id)
      return {
        data: { ...record, phoneNoOrg: phoneNo, phoneNo: phoneNo?.replace(/(?<=^\d{3})\d{4}/, '****') },
      }
    },
    '/physician/add': ({ model }, { world }) => {
      olderRecordsIn(world).push({ ...model, id: newId(world, 'older'), auditStatus: 'Submit' })
      return {}
    },
    '/physician/update': ({ model }, { world }) => updateOlderRecord(world, model),
    '/physician/updateIntro': ({ model }, { world }) => updateOlderRecord(world, model),
    '/physician/updateSpecialty': ({ model }, { world }) => updateOlderRecord(world, model),

    '/qrCode/generatorActivityQrCode': (_, { world, user }) => ({
      data: qrCode(world, invitationLink(world, user)),
    }),
    '/activity/getConfig': (_, { world }) => ({ data: invitationActivityIn(world) }),
  },
  {
    title: '认证与名片',
    open: ['/activity/getConfig'],
    categories: { Department: () => DEPARTMENT_TREE, Position: () => TITLES },
    pages: { '/sandbox/follow': followPage },
    controls: {
      approveCertification: control('认证审核通过', { user: 'waiting' }, ({ user }, world) =>
        approve(world, userOf(world, user)),
      ),
      refuseCertification: control(
        '认证审核驳回',
        { user: 'waiting', reason: '证件照片不清晰，请重新上传' },
        ({ user, reason }, world) => reject(world, userOf(world, user), reason),
      ),
      switchInvitationActivity: control('开关邀请同行活动', { on: false }, ({ on }, world) => {
        invitationActivityIn(world).isShow = on
      }),
    },
  },
)
