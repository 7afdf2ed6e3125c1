/** The sign-in code that every SMS and voice call gives. */
export const SIGN_IN_CODE = '1234'

/** Who can sign in, by user id. Any other number registers as a new doctor. */
export const ACCOUNTS = {
  doctor: { phoneNo: '13800000001', name: '林知远', about: '已认证、已备案的领衔医生，可切换到数据管理' },
  member: { phoneNo: '13800000002', name: '苏婉清', about: '已认证的团队成员，权限较少' },
  newcomer: { phoneNo: '13800000003', name: '', about: '新医生，未认证，没有团队' },
  nurse: { phoneNo: '13800000004', name: '何小满', about: '护士' },
  pharmacist: { phoneNo: '13800000005', name: '沈药安', about: '审方药师' },
  dispenser: { phoneNo: '13800000006', name: '白芷', about: '调配药师' },
  dataManager: { phoneNo: '13800000007', name: '许数', about: '数据管理员' },
  waiting: { phoneNo: '13800000008', name: '周候晨', about: '认证审核中' },
  refused: { phoneNo: '13800000009', name: '吴再青', about: '认证被驳回' },
  changing: { phoneNo: '13800000010', name: '郑更新', about: '已认证，修改审核中；数据管理列表不能上传病历' },
  teamless: { phoneNo: '13800000011', name: '孟独行', about: '已认证，没有团队，登录后提示签署协议' },
  teamlessNurse: { phoneNo: '13800000012', name: '叶单宁', about: '已认证的护士，没有团队' },
  manyTeams: { phoneNo: '13800000013', name: '钱广联', about: '已认证，团队很多' },
} as const

export type Account = keyof typeof ACCOUNTS
