import { expect, test } from 'vitest'
import { pendingPictures, pictures, withServerAddresses, type OutgoingPicture } from './outgoingPictures'

const LOCAL = `blob:https://tavio.example/${'a'.repeat(36)}`
const url = 'https://files.example/a.png'

test.each([
  ['an address alone', LOCAL, url],
  ['a record', JSON.stringify({ pictures: [LOCAL] }), `{"pictures":["${url}"]}`],
  ['an article', `<p>饮食</p><img src="${LOCAL}">`, `<p>饮食</p><img src="${url}">`],
  [
    'a record in a record',
    JSON.stringify({ parseResult: JSON.stringify([LOCAL]) }),
    `{"parseResult":"[\\"${url}\\"]"}`,
  ],
  ['what a patient has written', `看不到图片 ${LOCAL}`, undefined],
])('in %s, only a chosen picture is waited for', (_what, text, sent) => {
  expect(pendingPictures({ text })).toEqual(sent ? [LOCAL] : [])
  pictures.set(LOCAL, { ticket: { url } } as OutgoingPicture)
  expect(withServerAddresses(text)).toBe(sent ?? text)
  pictures.clear()
})
