import type { Locator } from '@playwright/test'
import { TEAM } from '../../sandbox/seed/teams'

/** The address of a patient's page in the main team. */
export const patientPage = (patientId: string, query: Record<string, string> = {}) =>
  `/pages/patient/detail?${new URLSearchParams({ patientId, teamId: TEAM.main, ...query })}`

/** Opens a module of the patient's page, such as the lab results, whatever count its tab shows. */
export const openTab = (screen: Locator, name: string) =>
  screen.getByRole('navigation', { name: '病历模块' }).getByRole('tab', { name }).click()

/** The tab of the module that the patient's page shows. */
export const currentTab = (screen: Locator) =>
  screen.getByRole('navigation', { name: '病历模块' }).getByRole('tab', { selected: true })
