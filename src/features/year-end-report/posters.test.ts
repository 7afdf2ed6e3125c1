import { expect, test } from 'vitest'
import type { PhysicianAnnualReport } from './api'
import { postersOf, stepOf } from './posters'

const wordsOf = (report: PhysicianAnnualReport, index: number) =>
  postersOf(report, false)
    .at(index)
    ?.lines.flat()
    .map((piece) => (typeof piece === 'string' ? piece : piece.stress))
    .join('')

test.each<[PhysicianAnnualReport, number, string]>([
  [{}, 1, '--副主任医师Tavio与医生相伴已有2天'],
  [{ transferAcceptCount: 0, patientCount: 0 }, 3, '累计为0位患者提供了服务，您已经很久没有使用Tavio了，'],
  [{ name: '林', patientCountAnnual: 3 }, 4, '今年，林医生不辞辛苦林医生顺利接管了位患者，累计为3位'],
  [{ earliestOpen: '2023-03-05 06:12:40' }, 5, '最早一次登录在03月05日  06:12诚挚的'],
  [{ name: '林', visitTimes: 0 }, 5, '今年，您暂无登录足迹，'],
  [{ name: '林' }, 6, '您暂未参加任何科研项目，'],
])('%j on poster %i reads %s', (report, index, words) => {
  expect(wordsOf(report, index)).toContain(words)
})

test.each([
  ['', ['探星者']],
  ['仁心', undefined],
  ['妙手仁心', ['妙手', '仁心']],
  ['生命守护者', ['生命', '守护者']],
  ['生命的守护者', undefined],
])('the title "%s" is set as %j', (serveTitle, lines) => {
  expect(postersOf({ serveTitle }, true)[7]?.award).toEqual(lines)
})

test('a tap moves on, and only a clear swipe down moves back', () => {
  expect([-80, 0, 5, 10, 11].map(stepOf)).toEqual([1, 1, 0, 0, -1])
})
