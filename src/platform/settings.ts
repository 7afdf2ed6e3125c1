import { DEFAULT_VERSION } from './version'

const env: Record<string, string | undefined> = import.meta.env

const text = (value: string | undefined, otherwise = '') => value?.trim() || otherwise
const list = (value: string | undefined) => (value ?? '').split(/[\s,]+/).filter(Boolean)

/** The settings with which a deployment builds the app. `.env.example` explains each. */
export const settings = {
  hosts: {
    LOCAL: text(env.VITE_HOST_LOCAL, 'http://127.0.0.1:41320'),
    DEV: text(env.VITE_HOST_DEV),
    DEV_2: text(env.VITE_HOST_DEV_2),
    UAT: text(env.VITE_HOST_UAT),
    PRE: text(env.VITE_HOST_PRE),
    PROD: text(env.VITE_HOST_PROD),
  },
  webSites: {
    DEV: text(env.VITE_WEB_SITE_DEV),
    DEV_2: text(env.VITE_WEB_SITE_DEV_2),
    UAT: text(env.VITE_WEB_SITE_UAT),
    PRE: text(env.VITE_WEB_SITE_PRE),
    PROD: text(env.VITE_WEB_SITE_PROD),
  } as Record<string, string | undefined>,
  developerScreens: env.VITE_DEVELOPER_SCREENS === 'true',
  ownWebHosts: list(env.VITE_OWN_WEB_HOSTS),
  signingHosts: list(env.VITE_SIGNING_HOSTS),
  speechEngine: text(env.VITE_SPEECH_ENGINE, 'baidu'),
  serviceWebDomain: text(env.VITE_SERVICE_WEB_DOMAIN),
  objectStoreHosts: list(env.VITE_OBJECT_STORE_HOSTS),
  defaultFace: text(env.VITE_DEFAULT_FACE),
  defaultPicture: text(env.VITE_DEFAULT_PICTURE),
  customerServiceAddress: text(
    env.VITE_CUSTOMER_SERVICE_ADDRESS,
    `${location.origin}/view/customer-service.html`,
  ),
  servicePhone: text(env.VITE_SERVICE_PHONE, '400-000-0000'),
  downloadPage: text(env.VITE_DOWNLOAD_PAGE, `${location.origin}/view/download.html`),
  landingPage: text(env.VITE_LANDING_PAGE, `${location.origin}/view/landing.html`),
  appStorePage: text(env.VITE_APP_STORE_PAGE),
  reportHospital: text(env.VITE_REPORT_HOSPITAL, '泓屿肿瘤互联网医院'),
  regionFile: text(env.VITE_REGION_FILE, `${location.origin}/view/regions.json`),
  meetingSignalUrl: text(
    env.VITE_MEETING_SIGNAL_URL,
    `${location.origin.replace('http', 'ws')}/meeting-socket`,
  ),
  meetingIceServers: text(env.VITE_MEETING_ICE_SERVERS, '[]'),
  documentPreview: text(env.VITE_DOCUMENT_PREVIEW, location.origin),
  analyticsUrl: text(env.VITE_ANALYTICS_URL),
  appId: text(env.VITE_APP_ID, 'app.tavio.doctor'),
  appVersion: text(env.VITE_APP_VERSION, DEFAULT_VERSION.name),
  appVersionCode: text(env.VITE_APP_VERSION_CODE, DEFAULT_VERSION.code),
  uploadAppId: text(env.VITE_UPLOAD_APP_ID),
  miniProgramId: text(env.VITE_MINI_PROGRAM_ID),
  companyName: text(env.VITE_COMPANY_NAME, '泓屿医疗科技有限公司'),
  hospitalName: text(env.VITE_HOSPITAL_NAME, '泓屿肿瘤互联网医院'),
  legalNotice: text(env.VITE_LEGAL_NOTICE, '© 泓屿肿瘤互联网医院 版权所有'),
  hospitalMeasuresTitle: text(env.VITE_HOSPITAL_MEASURES_TITLE, '《互联网医院管理办法（试行）》'),
  updatePublicKey: text(env.VITE_UPDATE_PUBLIC_KEY),
}
