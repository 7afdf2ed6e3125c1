import type { Plugin } from 'vite'
import { HOME_PAGE, SIGN_IN_PAGE } from './chunks.ts'

/**
 * The script that requests the first page's files before the entry script has loaded. The styles of both first pages
 * are in the entry's file.
 */
const script = (signIn: string[], home: string[]) => `{
  let isSignedIn
  try { isSignedIn = localStorage.getItem('token') } catch {}
  for (const href of isSignedIn ? ${JSON.stringify(home)} : ${JSON.stringify(signIn)}) {
    const link = document.createElement('link')
    link.rel = 'modulepreload'
    link.href = href
    document.head.append(link)
  }
}`

/**
 * Nearly all functions of a first page run at once. This comment makes the browser compile the whole file in the
 * background, and not function by function. It works only at the top of a file.
 */
const COMPILE_AHEAD = '//# allFunctionsCalledOnLoad\n'

/**
 * Preloads the files of the first page, which depends on whether somebody is signed in. Otherwise the browser would
 * request them only after the entry script has run.
 */
export function firstPage(): Plugin {
  return {
    name: 'first-page',
    apply: 'build',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const index = bundle['index.html']
        if (index?.type !== 'asset') return
        const html = String(index.source)

        function filesOf(page: string) {
          const found = new Set<string>()
          function visit(name: string) {
            const file = bundle[name]
            if (file?.type !== 'chunk' || found.has(name)) return
            found.add(name)
            file.imports.forEach(visit)
          }
          const own = Object.values(bundle).find(
            (file) => file.type === 'chunk' && file.moduleIds.includes(page),
          )
          visit(own?.fileName ?? '')
          return [...found]
        }

        const signIn = filesOf(SIGN_IN_PAGE)
        const home = filesOf(HOME_PAGE)
        for (const name of new Set([...signIn, ...home])) {
          const file = bundle[name]
          if (file?.type === 'chunk') file.code = COMPILE_AHEAD + file.code
        }
        const isNotInDocument = (name: string) => !html.includes(name)
        const source = script(signIn.filter(isNotInDocument), home.filter(isNotInDocument))
        const name = this.getFileName(this.emitFile({ type: 'asset', name: 'first-page.js', source }))
        index.source = html.replace('<script ', `<script async src="./${name}"></script>\n    $&`)
      },
    },
  }
}
