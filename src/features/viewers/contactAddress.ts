import type { Physician } from '@/common/user'
import { withQuery } from '@/runtime/address'

/** The greatest length of an address that the customer-service page takes, counted before encoding. */
const MAX_LENGTH = 1000
const SEPARATOR = '；'

function fieldsOf(doctor: Physician, leads: string[], teams: string[]) {
  const id = doctor.id ?? ''
  const name = doctor.name ?? ''
  const phone = doctor.phoneNo ?? ''
  const position = doctor.positionName ?? ''
  const hospital = doctor.careSiteName ?? ''
  const lead = leads.join(SEPARATOR)
  const team = teams.join(SEPARATOR)
  return {
    partnerid: id,
    uname: doctor.nickName ?? '',
    face: doctor.headPic ?? '',
    source: '4',
    params: JSON.stringify({
      医生id: id,
      所属医院: hospital,
      带组医生: lead,
      所属团队: team,
      医生职级: position,
      姓名: name,
      电话: phone,
    }),
    customer_fields: JSON.stringify({
      customField2: name,
      customField3: phone,
      customField8: id,
      customField4: position,
      customField5: team,
      customField7: hospital,
      customField6: lead,
    }),
  }
}

const plainLength = (fields: Record<string, string>) =>
  Object.entries(fields).reduce((length, [name, value]) => length + `&${name}=${value}`.length, 0)

/**
 * The address of the customer-service page, with the doctor's data. Teams are left out from the end until the address
 * is short enough.
 */
export function contactAddress(service: string, doctor?: Physician): string {
  if (!doctor) return service
  const leads = doctor.physicianGetSobot?.teamAdminUserName?.split(SEPARATOR) ?? []
  const teams = doctor.physicianGetSobot?.teamName?.split(SEPARATOR) ?? []
  const fields = () => fieldsOf(doctor, leads, teams)
  while (service.length + plainLength(fields()) > MAX_LENGTH && (leads.length || teams.length)) {
    leads.pop()
    teams.pop()
  }
  return withQuery(service, fields())
}
