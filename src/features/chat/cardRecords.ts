import type { ClinicHours } from '@/features/doctors/clinicHours'
import type { FormItem } from '@/features/forms/api'
import type { Sex } from '@/features/patients/api'
import type { IllnessDescription } from '@/features/prescriptions/api'

// What each kind of message carries in `msgExtData`.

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
  /** The text with its mentions marked up. */
  textNode?: string
  pictureUrl?: string[]
  /** Whole seconds. */
  voiceTime?: number
  /** The transcript of a recording. */
  text?: string
  /** The message was sent from a suggested answer. */
  orvenaAutoReply?: boolean
  /** The suggestions that this message makes obsolete. */
  autoMsgList?: string[]
}

/**
 * What a message says about the one that it quotes. The id of the page behind the quote may also be a field of another
 * interface, such as `targetId`.
 */
interface Quote {
  /** The quoted text; on a report-date card, a picture. */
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
  /** The article or the form. */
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
  /** The team whose history is forwarded. */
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

/** The app sends `teamId` or `userIdFor1v1`; the server adds the card. */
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
      /** JSON text. */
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
  /** How well the template matches. */
  cosine?: number | string
  voiceLength?: number
  patientMsg?: string
  /** The template's question. */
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
