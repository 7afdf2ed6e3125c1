import { filterOss } from '@/common/pictures/pictures'
import type { UserInfo } from '@/common/user'
import userHead from '@/static/physician/userhead.svg'

export const DEFAULT_AVATAR = userHead

/** The doctor as a business card and its poster present them. */
export interface CardHolder {
  avatar: string
  name: string
  positionName: string
  careSiteName: string
  departmentName: string
}

export function cardHolderOf({ headPic, physician }: UserInfo): CardHolder {
  const picture = headPic || physician?.headImg
  return {
    avatar: picture ? filterOss(picture, 300, undefined, 'round') : DEFAULT_AVATAR,
    name: physician?.name ?? '',
    positionName: physician?.positionName ?? '',
    careSiteName: physician?.careSiteName ?? '',
    departmentName: physician?.departmentName ?? '',
  }
}

const LINE_LENGTH = 16

/** Hospital and department as the one or two lines of a poster, even ones where they are very long. */
export function careSiteLines({
  careSiteName,
  departmentName,
}: Pick<CardHolder, 'careSiteName' | 'departmentName'>) {
  const line = `${careSiteName}  ${departmentName}`
  if (line.length < LINE_LENGTH) return [line]
  if (careSiteName.length === LINE_LENGTH) return [careSiteName, departmentName]
  const length = Math.max(LINE_LENGTH, Math.ceil(line.length / 2))
  return [line.slice(0, length), line.slice(length)]
}
