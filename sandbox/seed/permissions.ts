import type { Permission } from '@/common/permissions'
import type { PermissionGroup } from '@/common/server/metaData'
import { grouped } from '../rows'

type Right = [group: '患者管理' | '病历与随访' | '团队设置', name: string, desc: string, isDefault?: boolean]

/**
 * The permissions that a team can grant to a member. `DealPatientQuestion`, which older members may hold, opens nothing
 * any more.
 */
const RIGHTS: Record<Exclude<Permission, 'DealPatientQuestion'>, Right> = {
  InvitePatient: ['患者管理', '邀请患者', '出示团队二维码，审核患者的报到申请。', true],
  CustomReply: ['患者管理', '自定义回复', '用自己的话回复患者、群发消息；否则只能发送模板。', true],
  AddPatient: ['患者管理', '添加患者', '在数据管理工作台添加患者、上传病历。'],
  updateTeam: ['患者管理', '更换管理团队', '将患者转移到其他团队或医生。'],
  PhysicTransfer: ['患者管理', '变更主管医生', '在对话中变更患者的主管医生。'],
  UpdateCategory: ['患者管理', '分组与标签', '新建、修改患者分组和标签。'],
  AddEvaluation: ['病历与随访', '新增疗效评估', '为患者记录基线和疗效评估。'],
  UpdateEvaluation: ['病历与随访', '修改疗效评估', '修改已有的疗效评估。'],
  AddLivingState: ['病历与随访', '记录生存状态', '更新患者的生存状态。'],
  DataMissingRemind: ['病历与随访', '提醒补充资料', '提醒患者上传缺少的病历。'],
  IntoTask: ['病历与随访', '录入病历', '将对话中的资料录入病历。'],
  MaintainManagementPlan: ['病历与随访', '发放管理计划', '为患者发放管理计划，发送其中的任务。'],
  UpdateManagementPlan: ['病历与随访', '修改管理计划', '新建、修改团队和患者的管理计划。'],
  EarlyWarningSetting: ['病历与随访', '指标预警', '设置患者指标的预警范围。'],
  UpdateTeamUser: ['团队设置', '团队管理', '编辑团队基本信息，邀请、删除成员并设置权限。'],
  shareManagementPlan: ['团队设置', '分享管理计划', '将管理计划分享给其他团队。'],
  UpdateTemplateReply: ['团队设置', '快捷回复模板', '维护团队的快捷回复模板。'],
  PatientOverviewSettings: ['团队设置', '患者概览设置', '选择患者概览中显示的模块。'],
}

const entries = Object.entries(RIGHTS).map(([value, [title, name, desc, isDefault = false]]) => ({
  title,
  right: { name, value, desc, default: isDefault },
}))

export const PERMISSION_CATALOGUE: PermissionGroup[] = grouped(entries, ({ title }) => title).map(
  ([title, rows]) => ({ title, children: rows.map(({ right }) => right) }),
)

export const DEFAULT_PERMISSIONS = entries.flatMap(({ right }) => (right.default ? right.value : []))
