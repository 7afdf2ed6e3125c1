/** The answer that the signing or face-verification web page sends back. */
export interface FaceVerificationAnswer {
  /** The result of the signing: 0, also as text, means that the document is signed. */
  code?: number | string
  /** The id of the face verification, if there was one. */
  h5faceId?: string
  /** The command that the app gave when it asked for the signature: see `EFFECTS`. */
  navigateBackDelta?: number | string
  tradeId?: string
  prescriptionId?: string
  orderNo?: string
  sendType?: string
  /** The app doesn't read this field and the next: it knows where the signing began. */
  source?: string
  redirectUrl?: string
}

/** The commands with which the app asks for a signature, and which come back with it. */
export const END_INQUIRY = 8888
export const PHARMACIST_AUDIT = 7777
export const PRESCRIBE = 3

/**
 * What the app tells the server after a signature, by the command that came with the answer. In each case the user
 * returns to the page where the signing began, and that page reloads: see `finishSigning`.
 */
const EFFECTS: Record<number, 'end the inquiry' | 'submit the prescription' | 'nothing'> = {
  [END_INQUIRY]: 'end the inquiry',
  [PHARMACIST_AUDIT]: 'submit the prescription',
  [PRESCRIBE]: 'submit the prescription',
  // After these two commands the app tells nothing: the signing service has told the server itself.
  5555: 'nothing',
  6666: 'nothing',
}

export const effectOf = ({ navigateBackDelta }: FaceVerificationAnswer) =>
  EFFECTS[Number(navigateBackDelta)] ?? 'submit the prescription'

export const endsInquiry = (answer: FaceVerificationAnswer) => effectOf(answer) === 'end the inquiry'

/** Whether the signature is a reviewer's, such as a pharmacist's, and not the doctor's own. */
export const isReview = ({ navigateBackDelta }: FaceVerificationAnswer) =>
  Number(navigateBackDelta) === PHARMACIST_AUDIT

export const isSigned = ({ code }: FaceVerificationAnswer) => code === 0 || code === '0'

/**
 * Whether `finishSigning` must follow on an answer of the signing page. The answer that ends an inquiry may come
 * without a code.
 */
export const leadsToFinish = (answer: FaceVerificationAnswer) =>
  isSigned(answer) || effectOf(answer) === 'nothing' || (answer.code == null && endsInquiry(answer))

/** The id of the signed document: for a record its order's id, else the prescription's id. */
export const documentIdOf = (answer: FaceVerificationAnswer) =>
  endsInquiry(answer) ? answer.tradeId : answer.prescriptionId
