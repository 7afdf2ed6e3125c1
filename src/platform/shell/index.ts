import { isShell, systemInfo } from '../system'

/** Registers the shell's plug-ins for all services that no vendor provides. Does nothing in a browser. */
export async function loadShellServices() {
  if (!isShell) return
  const [{ services, paintStatusBar }, { matchStatusBar }] = await Promise.all([
    systemInfo().platform === 'ios' ? import('./ios') : import('./android'),
    import('./statusBar'),
  ])
  globalThis.tavioProviders = { ...services, ...globalThis.tavioProviders }
  matchStatusBar(paintStatusBar)
}
