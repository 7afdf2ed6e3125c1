import { appPageOf } from '@/common/webAddress'
import { settings } from '@/platform/settings'
import { linkTo, type LinkQuery } from '@/urls/links'
import { linkToUntrusted } from '@/urls/serverTexts'

/**
 * The address behind the operators' picture that covers the home page. A link to the service's own site is a route of
 * the app, after the domain.
 */
export function addressOfPushedLink(link: string, domain = settings.serviceWebDomain || location.host) {
  const at = link.indexOf(domain)
  const route = at < 0 ? undefined : link.slice(at + domain.length).replace(/^\/#/, '')
  return linkToUntrusted(appPageOf(route) ? route : link)
}

const PATIENT_TABS = { plans: 0, overview: 1, evaluations: 9 }

/** The address of the page of the patient whom a to-do or schedule entry is about. */
export const patientPage = (
  { patientId, teamId }: { patientId?: string; teamId?: string },
  source: string,
  tab: keyof typeof PATIENT_TABS,
  more: LinkQuery<'pages/patient/detail'> = {},
) => linkTo('pages/patient/detail', { patientId, teamId, current: PATIENT_TABS[tab], source, ...more })
