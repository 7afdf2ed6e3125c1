import { expect, it } from 'vitest'
import { hasShapeOf } from './drafts'

const FORM = { answer: { content: '', pictures: ['http://a'] }, ids: [], price: '', chosen: undefined }

it.each([
  [{ answer: { content: '停诊', pictures: [] }, ids: ['1'], chosen: 'a' }, true],
  [{ answer: { content: null }, ids: [], price: 80 }, true],
  [{ answer: { content: '停诊', pictures: [] } }, false],
  [{ answer: '停诊', ids: [] }, false],
  [{ answer: { content: ['停诊'] }, ids: [] }, false],
  [{ answer: { content: '停诊', pictures: 'http://a' }, ids: [] }, false],
  [{ content: '停诊' }, false],
  ['停诊', false],
  [undefined, false],
])('whether a draft still fits: %j is %s', (stored, fits) => expect(hasShapeOf(FORM, stored)).toBe(fits))
