import type { CareSite, CertificatePictures, OlderRecord } from '../api'
import { codedNameOf, type CodedName } from './choices'

/** What both certification forms ask for. */
export interface ProfileForm extends CertificatePictures {
  name: string
  hospital: CareSite
  department: CodedName
  position: CodedName
  headImg: string
}

type ProfileFields = Omit<OlderRecord, 'auditStatus'>

export function profileFormOf(record: ProfileFields): ProfileForm {
  return {
    name: record.name ?? '',
    hospital: { id: record.careSiteId ?? null, orgName: record.careSiteName ?? '' },
    department: codedNameOf(record.departmentId, record.departmentName),
    position: codedNameOf(record.positionId, record.positionName),
    headImg: record.headImg ?? '',
    idCardImg: [...(record.idCardImg ?? [])],
    qualificationImg: [...(record.qualificationImg ?? [])],
    licenseImg: [...(record.licenseImg ?? [])],
    titleCertificateImg: [...(record.titleCertificateImg ?? [])],
  }
}

/** The form's values under the names that the server knows. */
export function recordFieldsOf<Form extends ProfileForm>({ hospital, department, position, ...rest }: Form) {
  return {
    ...rest,
    careSiteId: hospital.id,
    careSiteName: hospital.orgName,
    departmentId: department.value,
    departmentName: department.label,
    positionId: position.value,
    positionName: position.label,
  }
}
