import IconArticle from '~icons/tabler/book'
import IconScale from '~icons/tabler/chart-bar'
import IconQuestionnaire from '~icons/tabler/clipboard-list'
import IconWord from '~icons/tabler/file-type-doc'
import IconPdf from '~icons/tabler/file-type-pdf'
import IconSlides from '~icons/tabler/file-type-ppt'
import IconSheet from '~icons/tabler/file-type-xls'
import IconPackage from '~icons/tabler/heart-handshake'
import IconSymptoms from '~icons/tabler/heartbeat'
import IconPatient from '~icons/tabler/id'
import IconHistory from '~icons/tabler/messages'
import IconRecord from '~icons/tabler/report-medical'
import IconMdt from '~icons/tabler/users-group'
import type { CardIconLook } from '@/components/cardIcon'
import type { TypeDrawnBy, TypeTable } from '../../kinds'

const RECORD = { background: '#16D6C0', icon: IconRecord }

/** The icon and the colour of a card that asks the patient to do something, by message type. `CardIcon` draws them. */
export const cardIcons: TypeTable<TypeDrawnBy<'task'>, CardIconLook> = {
  PatientEducation: { background: '#FFC53D', icon: IconArticle },
  Questionnaire: { background: '#16D6C0', icon: IconQuestionnaire },
  ImRecord: { background: '#3663DF', icon: IconHistory },
  MedicalRecord: RECORD,
  MedicalRecordUploadRemind: RECORD,
  UploadMedicalRecord: RECORD,
  CommonScale: { background: '#FF8169', icon: IconScale },
  Scale: { background: '#FF8169', icon: IconSymptoms },
  PatientInfoEdit: { background: '#3663DF', icon: IconPatient },
  PatientInfoSubmit: { background: '#FFC53D', icon: IconPatient },
  RecommendMDTInquiry: { background: '#FFC53D', icon: IconMdt },
  RecommendFollowUpServicePack: { background: '#FFC53D', icon: IconPackage },
}

/** The icon and the colour of a file's card, by `fileType`. */
export const fileIcons: Partial<Record<string, CardIconLook>> = {
  Word: { background: '#3b7bf0', icon: IconWord },
  PPT: { background: '#f08a3c', icon: IconSlides },
  Excel: { background: '#22a565', icon: IconSheet },
  PDF: { background: '#ec5a52', icon: IconPdf },
}
