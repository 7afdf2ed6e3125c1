import type { ClinicHours } from '@/features/doctors/clinicHours'
import type { FormItem } from '@/features/forms/api'
import type { Sex } from '@/features/patients/api'
import type { IllnessDescription } from '@/features/prescriptions/api'

// The fields of `msgExtData`, which depend on the kind of the message.

export interface CardDoctor {
  name?: string
  positionName?: string
  careSiteName?: string
  departmentName?: string
  headImgCircle?: string
  headImg?: string
  headPic?: string
  isAdminUser?: boolean
}

interface Words {
  /** The message's text as HTML, in which the mentions of colleagues are marked. */
  textNode?: string
  pictureUrl?: string[]
  /** How long the recording is, in whole seconds. */
  voiceTime?: number
  /** The transcript of a recording. */
  text?: string
  /** Whether the message was sent from an answer that Orvena had suggested. */
  orvenaAutoReply?: boolean
  /** The ids of Orvena's suggested answers that this message makes obsolete. */
  autoMsgList?: string[]
}

/**
 * Data about the message that this one quotes. The id of the page that opens from the quote may also be in another
 * interface of this file, such as `targetId`.
 */
interface Quote {
  /** The quoted text. On a card about the date of a report, the address of the report's picture. */
  content?: string
  referMessageShowContent?: string
  referenceSenderName?: string
  img?: string
  filePath?: string
  formRecordId?: string
  mdtTeamId?: string
  /** The symptom feedback that the message answers. */
  referMessage?: { id?: string; content?: string; formRecordId?: string }
}

interface Task {
  /** The id of the article or form that the card is about. */
  targetId?: string
  indications?: string[]
  formInput?: FormItem[]
  medicalRecordUploadRemind?: { generalTypeDesc?: string; parseTemplateName?: string }
}

interface Document {
  name?: string
  size?: number
  fileType?: string
  attrs?: { ossUrl?: { pngOssUrl?: string[]; pdfOssUrl?: string } }
  medicalRecord?: {
    id?: string
    careSiteName?: string
    diagnosisTime?: string
    diagnosisTypeDesc?: string
    parseTemplateName?: string
    attachment?: { picture?: string }[]
  }
  msg?: string
  confirmDate?: string
  /** The id of the team whose chat with the patient the card links to. */
  fromTeamId?: string
}

interface Inquiry {
  trade?: IllnessDescription & {
    id?: string
    patientInfo?: { name?: string; sex?: Sex; age?: number }
    medicalRecordPngOssUrl?: string
    prescription?: { posterUrl?: string }
  }
  medicalRecordPngOssUrl?: string
  prescriptionId?: string
  prescriptionPngOssUrl?: string
  rejectReason?: string
  patient?: { id?: string }
}

interface Call {
  patientPhoneMask?: string
  durationStr?: string
  meetingId?: string
  endTimestamp?: number
  joinUrl?: string
}

/**
 * A card that recommends an MDT team, a doctor's clinic or a service package to the patient. The app sends at most an
 * id (`teamId` or `userIdFor1v1`); the server adds what the card shows.
 */
interface Recommendation {
  teamId?: string
  userIdFor1v1?: string
  mdtCardInfo?: {
    teamId?: string
    teamName?: string
    physicians?: CardDoctor[]
    specialty?: string
    receptionAmountYuan?: number
  }
  followUpServicePackCardInfo?: CardDoctor & {
    physicianIntroVOForPack?: {
      amountYuan?: number
      replyTime?: number | string
      /** What the package offers the patient, as JSON text. */
      followupPatientRightsDesc?: string
    }
  }
  inquiry1v1CardInfo?: CardDoctor & {
    userId?: string
    specialty?: string
    physicianIntroVOFor1v1?: ClinicHours & { amountYuan?: number }
  }
}

interface Warning {
  keyIndicators?: string
  shortKeyIndicators?: string
  earlyWarningSettingType?: string
  level?: string
  keyIndicatorsCTCAE?: { minNormalValue?: number; maxNormalValue?: number; unit?: string }
  value?: number | string
  unit?: string
  ctcae?: string
  patientMedicalRecordId?: string
}

interface Suggestion {
  contentType?: 'Text' | 'Voice'
  /** How well the template that Orvena found matches the patient's question. */
  cosine?: number | string
  voiceLength?: number
  patientMsg?: string
  /** The question for which the template was written. */
  title?: string
  tepmlateId?: string
}

export type MsgExtData = Words &
  Quote &
  Task &
  Document &
  Inquiry &
  Call &
  Recommendation &
  Warning &
  Suggestion
