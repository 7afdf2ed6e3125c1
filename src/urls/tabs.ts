const DOCTOR_TABS = ['/', '/pages/home', '/pages/patient/list', '/pages/message/index', '/pages/user']

/** Whether an address is one of the doctor's tabs. The data manager's two are not among them. */
export function isTabPath(address?: string): boolean {
  return DOCTOR_TABS.includes(address?.split('?')[0] ?? '')
}
