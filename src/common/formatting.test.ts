import { expect, it } from 'vitest'
import { formatScheme, getUnit, showDiseases } from './clinicalText'
import { secondToHour } from './dates'
import { ellipsisMiddle, getfilesize, handleSubstring } from './fileNames'
import { toYuan } from './money'
import { filterOss, formatHeadImg } from './pictures/pictures'
import { getUrlParam, getUrlParams } from './queryText'
import { getWarningVaule } from './results/labUnits'
import { formatLocation, retainString } from './text'

it('writes amounts and sizes', () => {
  expect([250, '50', 0.9, undefined, -120].map(toYuan)).toEqual(['2.50', '0.50', '0.00', '0.00', '-1.20'])
  expect([0, 1023, 1024, 5 * 1024 ** 3].map(getfilesize)).toEqual(['', '1023B', '1.00KB', '5.00G'])
  expect([900, 0].map(secondToHour)).toEqual(['0.25', '0'])
  expect(formatLocation('121.4', 31.236)).toEqual({ longitude: ['121', '40'], latitude: ['31', '24'] })
})

it('names regimens, ranges and diseases', () => {
  expect(formatScheme(['顺铂', '紫杉醇', '卡铂'])).toEqual(['TC', 'TP'])
  expect(formatScheme(['顺铂', '顺铂'])).toEqual([])
  expect(getWarningVaule({ minNormalValue: 0, maxNormalValue: 5, unit: 'g' })).toBe('0-5 g')
  expect(getWarningVaule({ minNormalValue: 0, maxNormalValue: 0, unit: 'g' })).toBe('0 g')
  expect(getWarningVaule({ maxNormalValue: 5, unit: 'g' })).toBe('5 g')
  expect(['肺小结节待查', '肺癌待查', ''].map((text) => showDiseases(text, '无'))).toEqual([
    '肺小结节',
    '肺癌待查',
    '无',
  ])
  expect([getUnit({ units: ['g'] }), getUnit({ units: ['g', 'mg'] })]).toEqual(['g', ''])
})

it('shortens names, also those without an extension', () => {
  const name = '二〇二四年一月胸部增强影像检查报告单'
  expect([retainString('欧阳锋', 3), retainString('欧阳修文', 3)]).toEqual(['欧阳锋', '欧阳修...'])
  expect(handleSubstring(name, 160)).toBe('二〇二四...检查报告单')
  expect(handleSubstring(`${name}.pdf`, 160)).toBe('二〇二...查报告单.pdf')
  expect(handleSubstring('报告.pdf', 160)).toBe('报告.pdf')
  expect(ellipsisMiddle(`${name}.pdf`, 8)).toBe('二〇二四...告单.pdf')
  // This one would read "报告apk.pdf".
  expect(handleSubstring('报告\u202efdp.apk', 160)).toBe('报告fdp.apk')
})

it('reads query fields as they are written', () => {
  expect(getUrlParams('x?token=YQ==&to=a%26b&flag')).toEqual({ token: 'YQ==', to: 'a%26b', flag: undefined })
  expect(getUrlParam('x', 'token')).toBe('')
})

it('resizes only the pictures of our object store', () => {
  const ours = `${location.origin}/a.png`
  expect(filterOss(ours, 80, 0, 'round')).toBe(
    `${ours}?x-oss-process=image/resize,w_80,limit_0,m_mfit/circle,r_40`,
  )
  expect(filterOss(`https://other.example/?${ours}`)).toBe(`https://other.example/?${ours}`)
  expect(filterOss('null')).toBe(filterOss(undefined))
  expect(formatHeadImg(ours)).toContain('q_50/resize,m_fill,w_300,h_300,limit_0')
  expect(formatHeadImg(ours, 80)).toMatch(/q_50$/)
})
