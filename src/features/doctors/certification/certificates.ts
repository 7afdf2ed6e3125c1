import doctorLicense from '@/static/physician/slot-doctor-license.svg'
import idBack from '@/static/physician/slot-id-back.svg'
import idFront from '@/static/physician/slot-id-front.svg'
import nurseLicense from '@/static/physician/slot-nurse-license.svg'
import qualification from '@/static/physician/slot-qualification.svg'
import title from '@/static/physician/slot-title.svg'
import type { CertificatePictures, Identity } from '../api'

export interface Certificate {
  list: keyof CertificatePictures
  name: string
  /** The pages of the certificate, each with a picture of its own, in the order of `list`. */
  pages: { caption: string; placeholder: string }[]
}

interface Variant {
  /** The codes of the titles that may be chosen. Their names and order come from the server. */
  titleCodes: string[]
  submitDesc: string
  certificates: Certificate[]
}

const onePage = (placeholder: string) => [{ caption: '信息页', placeholder }]
const twoPages = (placeholder: string) => ['第一页', '第二页'].map((caption) => ({ caption, placeholder }))

export const ID_CARD: Certificate = {
  list: 'idCardImg',
  name: '身份证照片',
  pages: [
    { caption: '人像面', placeholder: idFront },
    { caption: '国徽面', placeholder: idBack },
  ],
}

/** The certification form for doctors and the one for nurses: which titles and certificates each of them takes. */
export const FORM_VARIANTS = {
  Doctor: {
    titleCodes: ['105', '1', '5', '2', '4', '3'],
    submitDesc: '（3选1提交即可）',
    certificates: [
      { list: 'licenseImg', name: '医师执业证', pages: twoPages(doctorLicense) },
      { list: 'qualificationImg', name: '医师资格证', pages: twoPages(qualification) },
      { list: 'titleCertificateImg', name: '医师职称证', pages: onePage(title) },
    ],
  },
  Nurse: {
    titleCodes: ['100', '101', '102', '103', '104'],
    submitDesc: '（2选1提交即可）',
    certificates: [
      { list: 'licenseImg', name: '护士执业证', pages: twoPages(nurseLicense) },
      { list: 'qualificationImg', name: '专业技术资格证', pages: onePage(qualification) },
    ],
  },
} satisfies Record<Identity, Variant>

/** Whether a page's query says that the user certifies as a doctor or as a nurse; undefined if it says neither. */
export const asIdentity = (text?: string) => (text === 'Doctor' || text === 'Nurse' ? text : undefined)
