export const ID_CARD_TYPES = [
  { name: '身份证', val: 'IdCard' },
  { name: '护照', val: 'Passport' },
  { name: '我院住院号', val: 'HospitalNumber' },
] as const

export const SEXES = [
  { name: '男', val: 'Man' },
  { name: '女', val: 'Woman' },
] as const
