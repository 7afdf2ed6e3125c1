import { expect, test } from 'vitest'
import type { BillItem } from './api'
import { bankCardLink } from './bankAccount'
import { amountOf, shareOf } from './bill'

test.each<[BillItem, string]>([
  [{ billItemType: 'Income', incomeAmountYuan: '80.00' }, '+80.00'],
  [{ billItemType: 'Refund', incomeAmountYuan: '-80.00' }, '-80.00'],
  [
    {
      billItemType: 'Income',
      settlementStatus: 'Returned',
      incomeAmountYuan: '0.00',
      refundAmountYuan: '80.00',
    },
    '+ 80.00',
  ],
])('%j reads %s', (item, text) => expect(amountOf(item).text).toBe(text))

test('only a split bill is narrowed to a business type', () => {
  const subBillList = [{ subBusinessType: 'Inquiry' }, { subBusinessType: 'Mdt' }]
  const [older, split] = [{ subBillList }, { subBillList, billVersion: 'V2' }]
  expect(shareOf(older, 'Mdt')).toEqual({ parts: subBillList, totals: older })
  expect(shareOf(split, 'All')).toEqual({ parts: subBillList, totals: split })
  expect(shareOf(split, 'Mdt')).toEqual({ parts: [subBillList[1]], totals: subBillList[1] })
  expect(shareOf(split, 'Project')).toEqual({ parts: [], totals: undefined })
})

test('the bank account stays out of the address', () => {
  const account = { bankCardNo: '6222', bankName: '甲', bankBranch: '乙', bankProvince: '丙', bankCity: '丁' }
  expect(bankCardLink(account)).toBe('/pages/user/bankCard?showBtn=false')
  expect(bankCardLink({ ...account, bankCity: '' })).toBe('/pages/user/bankCard?showBtn=true')
})
