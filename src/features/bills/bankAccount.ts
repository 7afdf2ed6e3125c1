import { isDigits } from '@/common/digits'
import type { UserReception } from '@/common/user'
import type { Fault } from '@/runtime/fault'
import { linkTo } from '@/urls/links'
import type { BankAccount } from './api'

/** The message for each empty field, in the order of the form. */
const PROMPTS: Record<keyof BankAccount, string> = {
  bankCardNo: '请输入银行卡号',
  bankName: '请输入开户行名称',
  bankBranch: '请输入开户行支行',
  bankProvince: '请选择开户行省市',
  bankCity: '请选择开户行省市',
}

export const CARD_LENGTH = 19

const FIELDS = Object.keys(PROMPTS) as (keyof BankAccount)[]

export const accountOf = ({
  bankCardNo = '',
  bankName = '',
  bankBranch = '',
  bankProvince = '',
  bankCity = '',
}: UserReception = {}): BankAccount => ({ bankCardNo, bankName, bankBranch, bankProvince, bankCity })

/** The first empty field of a bank account; undefined if all are filled in. */
export const firstGap = (account: BankAccount) => FIELDS.find((name) => !account[name].trim())

/** What is wrong with a bank account. It is checked before the save, since a saved account can't be corrected. */
export function accountFault(account: BankAccount): Fault | undefined {
  const field = firstGap(account)
  if (field) return { field, text: PROMPTS[field] }
  if (!isDigits(account.bankCardNo, 12, CARD_LENGTH))
    return { field: 'bankCardNo', text: '请输入正确的银行卡号' }
}

/**
 * The address of the page with the doctor's bank account, which is read from the user record. The account can be
 * entered there until it is complete.
 */
export const bankCardLink = (reception?: UserReception) =>
  linkTo('pages/user/bankCard', { showBtn: !!firstGap(accountOf(reception)) })
