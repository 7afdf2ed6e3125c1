import { expect, test } from 'vitest'
import { whatToLoad, type Occasion } from './whatToLoad'

test.each<[Occasion, string[], string[]]>([
  ['opened', ['recommendations', 'plans'], ['recommendations', 'plans']],
  ['returned', ['recommendations', 'plans'], ['recommendations']],
  ['looking', ['plans'], []],
  ['changed', ['plans', 'shownPlan', 'projectPlan'], ['projectPlan']],
  ['tagged', ['plans', 'projectPlan'], ['projectPlan']],
])('%s: asks for %j, under another tab for %j', (occasion, underPlans, underAnother) => {
  const asked = (isCurrent: boolean) =>
    Object.entries(whatToLoad(occasion, isCurrent)).flatMap(([thing, is]) => (is ? thing : []))
  expect([asked(true), asked(false)]).toEqual([underPlans, underAnother])
})
