const TURN_QUERY = 'x-oss-process=image/resize,w_1000/rotate,'

/** The address at which the object store serves a picture turned by another quarter. */
export function rotated(address: string, direction: 'left' | 'right'): string {
  // The object store can't turn a picture that is still on the phone.
  if (address.startsWith('blob:')) return address
  const angle = Number(/rotate,(\d+)/.exec(address)?.[1] ?? 0)
  const [path, query = ''] = address.split('?')
  // The store takes one processing query; any other field may be a signature and has to stay.
  const kept = query.split('&').filter((field) => field && !field.startsWith('x-oss-process='))
  const turned = (angle + (direction === 'right' ? 90 : 270)) % 360
  return `${path}?${[...kept, TURN_QUERY + turned].join('&')}`
}
