/** The app's version where a build names none, also for the installers. */
export const DEFAULT_VERSION = { name: '1.0.0', code: '100' }
