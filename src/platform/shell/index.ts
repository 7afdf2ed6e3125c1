import { isShell, systemInfo } from '../system'

/** Has the shell's plug-ins serve wherever no vendor does. Only a shell fetches them. */
export async function loadShellServices() {
  if (!isShell) return
  const [{ services, paintStatusBar }, { matchStatusBar }] = await Promise.all([
    systemInfo().platform === 'ios' ? import('./ios') : import('./android'),
    import('./statusBar'),
  ])
  globalThis.tavioProviders = { ...services, ...globalThis.tavioProviders }
  matchStatusBar(paintStatusBar)
}
