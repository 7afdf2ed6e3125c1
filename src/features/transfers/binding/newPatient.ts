import type { PatientToBind } from '../api'

export const FIELDS = [
  { key: 'name', label: '姓名：', placeholder: '请输入姓名', inputmode: 'text' },
  { key: 'idCard', label: '身份证号：', placeholder: '请输入身份证号', inputmode: 'text' },
  { key: 'phoneNo', label: '手机号码：', placeholder: '请输入手机号码', inputmode: 'numeric' },
] as const

export function newPatientFault({ name, idCard, phoneNo }: PatientToBind) {
  if (!name) return '患者名称不能为空'
  if (!idCard) return '患者身份证号不能为空'
  if (!phoneNo) return '患者手机号码不能为空'
  if (!/^1\d{10}$/.test(phoneNo)) return '手机号格式不正确'
}
