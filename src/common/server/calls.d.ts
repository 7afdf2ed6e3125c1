/** What each call is declared to do. `scripts/vite/calls.ts` reads it in the types. */
declare module 'virtual:calls' {
  export const calls: Record<string, import('./endpoints').CallKind>
}
