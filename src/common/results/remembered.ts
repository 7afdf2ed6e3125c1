/** Works each text out once. For those of which there are few, such as units: they are kept for good. */
export function remembered<Result>(read: (text: string) => Result) {
  const known = new Map<string, Result>()
  return (text: string): Result => {
    const result = known.get(text) ?? read(text)
    known.set(text, result)
    return result
  }
}
