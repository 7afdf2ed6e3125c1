import type { CallUserType, PatientUser } from './api'

export interface Contact {
  text: string
  type: CallUserType
  userId: string
}

/**
 * The people whom the doctor can call from the chat. The patient's own phone numbers are taken from the first account.
 */
export function contactsOf(users: readonly PatientUser[]): Contact[] {
  if (!users[0]) return []
  const { id: userId, curPatient: patient } = users[0]
  const contacts: Contact[] = []
  if (patient?.emergencyContactNumber) {
    const text = `紧急联系人(${patient.emergencyContactRelationship ?? ''})：${patient.emergencyContactNumber}`
    contacts.push({ text, type: 'Emergency', userId })
  }
  for (const { id, encryptPhoneNo } of users) {
    if (encryptPhoneNo) contacts.push({ text: `微信账号：${encryptPhoneNo}`, type: 'BindUser', userId: id })
  }
  if (patient?.phoneNoCipher) {
    const text = `患者本人：${patient.phoneNo ?? ''}(${patient.isKnowPatient ? '知晓病情' : '不知晓病情'})`
    contacts.push({ text, type: 'Patient', userId })
  }
  return contacts
}
