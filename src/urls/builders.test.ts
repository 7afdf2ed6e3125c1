import { expect, it, vi } from 'vitest'
import { parseAddress } from '@/runtime/address'
import { urls } from './builders'
import { linkTo } from './links'
import { pageTable } from './pageTable'
import { isTabPath } from './tabs'

it.each([
  [urls.login(''), '/pages/login'],
  [urls.login('/pages/user?noLogin=1'), undefined],
  [urls.teamid('', 0, 'createTeam'), '/pages/team/add-team-user?from=createTeam'],
  [urls.teamedit('t1'), '/pages/team/user-list?id=t1'],
  [urls.teamedit('', 'orvena'), '/pages/team/add?source=orvena'],
  [urls.teamAdd(false), '/pages/team/add?pl=false'],
  [urls.patientdetail(), '/pages/patient/detail?'],
  [urls.patientInfo('p1', 0), '/pages/patient/info?id=p1&tabIndex=0'],
  [urls.inquiry('t', 'p', 'im', '', 'Mdt'), '/pages/inquiry/index?team_id=t&patient_id=p&type=Mdt&im_id=im'],
  [urls.teachingdetail('', 'Public'), '/pages/article/teaching-detail'],
  [urls.newsList('', 'n1'), '/pages/news/list?parentCategoryId=&id=n1'],
  [urls.MDTTeamDetail('teamId=7', true), '/pages/team/mdtTeamDetail?teamId=7&operation=true'],
  [urls.MDTTeamDetail(), '/pages/team/mdtTeamDetail?'],
  [urls.sysmessageNew({ messageType: -1, keywords: 'a&b' }), '/pages/message/sys?keywords=a%26b'],
  [urls.tradeEarning(), '/pages/user/myBill/list?current=0'],
  [urls.ae('p1', '', '', 'f1', 'add'), '/pages/patient/add-ae?patientId=p1&editType=add'],
  [urls.goGpt('https://a.example', ''), undefined],
])('builds %s', (built, expected) => expect(built).toBe(expected))

it('gives no adverse-event address without a patient', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  expect(urls.ae('')).toBe('')
  expect(log).toHaveBeenCalledOnce()
})

it('delivers awkward values unchanged', () => {
  const text = '甲&乙 #1 100%25+a=b?'
  expect(parseAddress(urls.picView(text, text)).query).toEqual({ title: text, url: text })
  expect(parseAddress(`${urls.patientdetail()}&source=list`).query).toEqual({ source: 'list' })
  expect(parseAddress(linkTo('pages/patient/detail', { filter: [text] })).query.filter).toBe(`["${text}"]`)
})

it("counts only the doctor's tabs as tab paths", () => {
  const tabs = Object.entries(pageTable).flatMap(([route, settings]) =>
    'tab' in settings ? `/${route}?a=1` : [],
  )
  expect(tabs.filter((address) => !isTabPath(address))).toEqual([
    '/pages/dataManage/patient?a=1',
    '/pages/dataManage/user?a=1',
  ])
  expect([isTabPath('/'), isTabPath()]).toEqual([true, false])
})
