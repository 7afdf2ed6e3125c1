import { expect, it, vi } from 'vitest'
import { parseAddress } from '@/runtime/address'
import { linkTo } from '../links'
import { pageTable } from '../pageTable'
import { isTabPath } from '../tabs'
import { urls } from './builders'

it.each([
  [urls.login(), '/pages/login'],
  [urls.login({ cb: '/pages/user?noLogin=1' }), undefined],
  [urls.userInfo(), '/pages/user/userInfo?from=My'],
  [urls.teamid({ id: '', teamType: 0, from: 'createTeam' }), '/pages/team/add-team-user?from=createTeam'],
  [urls.teamedit({ id: 't1' }), '/pages/team/user-list?id=t1'],
  [urls.teamedit({ source: 'orvena' }), '/pages/team/add?source=orvena'],
  [urls.teamAdd({ pl: false }), '/pages/team/add?pl=false'],
  [urls.patientdetail(), '/pages/patient/detail?'],
  [urls.patientdetail({ teamId: 't', patientId: 'p' }), '/pages/patient/detail?patientId=p&teamId=t'],
  [urls.patientInfo({ id: 'p1', tabIndex: 0 }), '/pages/patient/info?id=p1&tabIndex=0'],
  [
    urls.inquiry({ im_id: 'im', type: 'Mdt', patient_id: 'p', team_id: 't' }),
    '/pages/inquiry/index?team_id=t&patient_id=p&type=Mdt&im_id=im',
  ],
  [urls.teachingdetail({ type: 'Public' }), '/pages/article/teaching-detail'],
  [urls.newsList({ id: 'n1' }), '/pages/news/list?parentCategoryId=&id=n1'],
  [urls.MDTTeamDetail({ teamId: 7, operation: true }), '/pages/team/mdtTeamDetail?teamId=7&operation=true'],
  [urls.MDTTeamDetail(), '/pages/team/mdtTeamDetail?'],
  [urls.sysmessageNew({ messageType: -1, keywords: 'a&b' }), '/pages/message/sys?keywords=a%26b'],
  [urls.tradeEarning(), '/pages/user/myBill/list?current=0'],
  [
    urls.ae({ patientId: 'p1', fromId: 'f1', editType: 'add' }),
    '/pages/patient/add-ae?patientId=p1&editType=add',
  ],
  [urls.goGpt({ address: 'https://a.example' }), undefined],
])('builds the address %s (%#)', (built, expected) => expect(built).toBe(expected))

it('gives no adverse-event address without a patient', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  expect(urls.ae({})).toBe('')
  expect(log).toHaveBeenCalledOnce()
})

it('delivers awkward values unchanged', () => {
  const text = '甲&乙 #1 100%25+a=b?'
  expect(parseAddress(urls.picView({ url: text, title: text })).query).toEqual({ title: text, url: text })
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
