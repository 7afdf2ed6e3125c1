import type { Call, PagedCall, Write } from '@/common/server/endpoints'

/**
 * How far a prescription has come. Two people review it, first the pharmacist (`Audit…`) and then the dispenser
 * (`Dispense…`). Each review ends in `…Reject` or `…Sign`.
 */
export type PrescriptionStatus =
  | ('Init' | 'Submit')
  | ('AuditPass' | 'AuditPassSign' | 'AuditReject')
  | ('Dispensed' | 'DispensedSign' | 'DispenseReject')

export interface PickedDiagnosis {
  id: string
  name: string
}

/** Diagnoses as two lists of equal length, the ids and the names. */
export interface DiagnosisLists {
  diagnosisIds?: string[]
  diagnosisNames?: string[]
}

export interface Prescription extends DiagnosisLists {
  id: string
  status?: PrescriptionStatus
  patientId?: string
  teamId?: string
  tradeId?: string
  /** The signed prescription as a picture, and as a document. */
  posterUrl?: string
  posterPdfUrl?: string
  rejectReason?: string
  /** Whether the prescription was refused before any review. The chat then offers to end the inquiry without it. */
  prePrescriptionRejectFLag?: boolean
}

/** A prescription as the reviewers' list shows it. */
export interface ListedPrescription extends Prescription {
  outTradeNo?: string
  physicianName?: string
  createTime?: string
  approvedByName?: string
  dispensedByName?: string
  patient?: { name?: string; sexDesc?: string; age?: number | string; headPic?: string }
  trade?: { medicalRecordPngOssUrl?: string }
}

/** A drug of the catalogue from which doctors prescribe. */
export interface Drug {
  id: string
  stateDrugNo?: string
  generalName?: string
  productName?: string
  coverPic?: string
  type?: string
  specification?: string
  retailPrice?: number
  /** How many `unit`s one package holds. */
  minPackageQty?: number
  packageUnit?: string
  unit?: string
  drugDeliveryRoute?: string
}

/** One drug of a prescription, with how it is taken. */
export interface PrescriptionItem {
  id?: string | null
  drugId: string
  stateDrugNo?: string
  drugGeneralName?: string
  drugName?: string
  drugCoverPic?: string
  drugType?: string
  drugSpecification?: string
  drugRetailPrice?: number
  minPackageQty?: number
  drugPackageUnit?: string
  drugDoseUnit?: string
  drugDeliveryRoute?: string | null
  drugDeliveryRouteCode?: string
  drugFrequency?: string
  /** How many doses the patient takes a day. */
  drugFrequencyValue?: string | number
  drugFrequencyCode?: string
  drugSingleDose?: number
  useDays?: number
  /** How many packages are prescribed. */
  drugQuantity?: number
  drugRemark?: string
}

/** An earlier diagnosis of the patient, offered when the doctor picks diagnoses. */
export interface DiagnoseRecord {
  id: string
  diagnoseId: string
  diagnose?: { id: string; name?: string }
}

/** The outpatient record of an inquiry. */
export interface MedicalAdvice extends DiagnosisLists {
  chiefComplaint?: string
  presentHistory?: string
  pastHistory?: string
  allergicHistory?: string
  /** The family history. */
  pastMedicalHistory?: string
  /** The treatment advice. */
  dispose?: string
}

/** What the patient wrote when asking for an inquiry. */
export interface IllnessDescription {
  chiefComplaint?: string
  pastHistory?: string
  allergicHistory?: string
  /** The family history. */
  pastMedicalHistory?: string
  diagnose?: string
  diseaseAttachment?: string[]
}

/**
 * What happens after a document was signed. The server puts these values into the address for signing, and they come
 * back with the result.
 */
interface AfterSigning {
  callBackUrl: string
  navigateBackDelta: number
  source?: string
  sendType?: string
}

interface Signing {
  shortUrl?: string
  type?: number
}

interface NewPrescription extends AfterSigning {
  prescription: DiagnosisLists & { patientId?: string; teamId: string; tradeId: string | null }
  prescriptionItemList: PrescriptionItem[]
}

declare module '@/common/categories' {
  interface CategoryTypes {
    DiseaseCodeICD10: true
    DrugFrequency: true
    DrugDeliveryRoute: true
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    /** The reasons for rejecting a prescription. */
    PrescriptionRefuse: string[]
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    selectDiagnose: PickedDiagnosis[]
  }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/prescription/get': Call<{ id: string }, { data?: Prescription }>
    '/trade/inquiry-message/get': Call<{ tradeId: string }, { data?: IllnessDescription }>
    '/trade/updateDocAdvice': Write<
      AfterSigning & { tradeId: string; medicalAdvice: MedicalAdvice },
      { data?: Signing & { teamId?: string } }
    >
    '/prescription/list': PagedCall<never, ListedPrescription>
    '/prescription/get-by-team': Call<
      { teamId?: string; patientId?: string; tradeId: string },
      { data?: Prescription }
    >
    '/prescription/init': Write<
      NewPrescription,
      { data?: Signing & { id: string; tradeId?: string; teamId?: string } }
    >
    '/prescription/reject': Write<{ id: string; rejectReason: string }>
    '/prescription-item/list': PagedCall<{ prescriptionId: string }, PrescriptionItem>
    '/physician/signature/getOneToOneSignUrl': Call<
      AfterSigning & { prescriptionId: string; tradeId?: string; type: number },
      { data?: Signing }
    >
    /**
     * The drugs that a doctor can prescribe. `blackDrugFlag`: whether the search also met drugs that may not be
     * prescribed online.
     */
    '/drug/list': PagedCall<{ keywords: string }, Drug, { blackDrugFlag?: boolean }>
    '/diagnose-record/list': PagedCall<{ teamId: string; patientId: string }, DiagnoseRecord>
    '/diagnose-record/batch-add': Write<{
      diagnoseRecordList: { patientId?: string; teamId?: string; diagnoseId: string }[]
    }>
  }
}
