/**
 * Loads a script, and after a failure once more under a new address: many browsers remember a failed import for good.
 */
export const loadScript = <Module>(load: () => Promise<Module>): Promise<Module> =>
  load().catch((failure: unknown) => {
    const file = /\S+\.js$/.exec(String(failure))?.[0]
    if (!file?.startsWith(`${location.origin}/`)) throw failure
    return import(/* @vite-ignore */ `${file}?retry=${Date.now()}`) as Promise<Module>
  })
