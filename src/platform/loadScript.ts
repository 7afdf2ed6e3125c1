/** Many browsers remember a failed import for good, but fetch the file again under a new address. */
export const loadScript = <Module>(load: () => Promise<Module>): Promise<Module> =>
  load().catch((failure: unknown) => {
    const file = /\S+\.js$/.exec(String(failure))?.[0]
    if (!file?.startsWith(`${location.origin}/`)) throw failure
    return import(/* @vite-ignore */ `${file}?retry=${Date.now()}`) as Promise<Module>
  })
