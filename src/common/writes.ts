import type { Endpoints, Path } from './endpoints'

/** How the last part of an address begins or ends where the call only reads. */
const BEGINNINGS = [
  'get',
  'list',
  'page',
  'is',
  'check',
  'preCheck',
  'detail',
  'popup',
  'search',
  'count',
  'stats',
  'charts',
  'summary',
] as const
const ENDINGS = [
  'get',
  'list',
  'List',
  'Check',
  'count',
  'Count',
  'stat',
  'stats',
  'detail',
  'Stage',
] as const

type LastPart<Address> = Address extends `${string}/${infer Rest}` ? LastPart<Rest> : Address
type NamedLikeAWrite<Address> = Address extends `/app/home/${string}`
  ? false
  : LastPart<Address> extends
        `${(typeof BEGINNINGS)[number]}${string}` | `${string}${(typeof ENDINGS)[number]}`
    ? false
    : true
type IsWrite<P extends Path> = Endpoints[P] extends { writes: true } ? true : false

/**
 * The calls whose names say the wrong thing. Each call is declared as a `Write` or not; the type check asks here for
 * those, and only for those, that can't be told by their names.
 */
const MISNAMED: { [P in Path as IsWrite<P> extends NamedLikeAWrite<P> ? never : P]: IsWrite<P> } = {
  '/activity/invitation/inviterInfo': false,
  '/activityGiftConversion/read': false,
  '/aeRecord/read': false,
  '/api/llm/researchMessage/historyMessage': false,
  '/api/llm/chatMsg/createSession': false,
  '/bi/patientEvaluation/evaluationMissing': false,
  '/discuss-meeting/member': false,
  '/earlyWarningSetting/indicators': false,
  '/management-plan/patient/delete-patient-list': true,
  '/patient/medical-record/axis': false,
  '/patient/medical-record/treatmentEvaluationReminderzByPatient': false,
  '/patient/temp-phone-get': true,
  '/physician/checkOnlineProtocol': true,
  '/physicianAnnualReport/extract': false,
  '/physicianTemp/myCertification': false,
  '/qrCode/generatorActivityQrCode': false,
  '/sys/dict/getDictItems/illness': false,
  '/team/patient/teamPatientLocal': false,
  '/team/patient/transfer/metaData': false,
  '/team/patient/transfer/non-checked': false,
  '/team/patient/userTabShow': false,
  '/tradeDiagnosisReport/mdt/query': false,
  '/vevaru/projectCase/app/home/param': false,
  '/we-chat/app/evocation': false,
}

const isMisnamed = (path: string): path is keyof typeof MISNAMED => path in MISNAMED

/** Whether a call changes something at the server, and so is not repeated without a question. */
export function isWrite(path: string) {
  if (isMisnamed(path)) return MISNAMED[path]
  const name = path.slice(path.lastIndexOf('/') + 1)
  const isNamedLikeARead =
    path.startsWith('/app/home/') ||
    BEGINNINGS.some((beginning) => name.startsWith(beginning)) ||
    ENDINGS.some((ending) => name.endsWith(ending))
  return !isNamedLikeARead
}
