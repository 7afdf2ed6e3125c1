import { Paint } from '@/common/pictures/paint'
import { createCanvas, exportCanvas, loadPicture } from '@/platform/canvas'
import headerPicture from '@/static/physician/bg_angle.svg'
import framePicture from '@/static/physician/icon-code-bg.svg'
import { careSiteLines, DEFAULT_AVATAR, type CardHolder } from './cardHolder'

const SIZE = { width: 360, height: 516 }
const PIXELS_PER_UNIT = 2
const TEXT_WIDTH = 271
const AVATAR_REFERENCE = 300
const INK = '#333333'
const CAPTION = '微信扫码关注“随诊汇”公众号，向我报到、问诊、随时咨询病情、用药等，我也会定期进行患者随访。'

/** Draws a poster and resolves with its picture; rejects when the QR picture cannot be loaded. */
export type DrawPoster = (holder: CardHolder, qrCode: string) => Promise<File>

/** Loads the pictures of a poster. It can do without the doctor's face, but not without the code. */
const loadPictures = (holder: CardHolder, qrCode: string, decoration: string) =>
  Promise.all([
    loadPicture(holder.avatar).catch(() => loadPicture(DEFAULT_AVATAR)),
    loadPicture(qrCode),
    loadPicture(decoration),
  ])

/** Name and position side by side, both smaller where they would run out of `width`. */
function drawTitle(
  paint: Paint,
  { name, positionName }: CardHolder,
  { x, y, gap, width, color }: { x: number; y: number; gap: number; width: number; color: string },
  position: { y: number; size: number; color: string; bg?: string },
) {
  const style = { bold: 'bold', size: 18, color } as const
  const scale = paint.scaleFor(width - gap, [name, style], [positionName, position])
  const nameWidth = paint.drawText(name, x, y, { ...style, size: style.size * scale })
  if (!positionName) return
  paint.drawText(positionName, x + nameWidth + gap, position.y, { ...position, size: position.size * scale })
}

const posterCanvas = () => createCanvas(SIZE.width, SIZE.height, PIXELS_PER_UNIT)

export const drawPatientPoster: DrawPoster = async (holder, qrCode) => {
  const [avatar, code, header] = await loadPictures(holder, qrCode, headerPicture)
  const paint = new Paint(posterCanvas(), SIZE)
  const lines = careSiteLines(holder)
  const baselines = lines.length > 1 ? [103, 124] : [114]

  paint.drawImage(header, 0, 0, SIZE.width, 141)
  paint.drawAvatar(avatar, 40, 88, AVATAR_REFERENCE)
  paint.drawText('Tavio-泓屿肿瘤互联网医院', 55, 30, { bold: 'bold', color: 'white' })
  const title = { x: 80, y: 78, gap: 10, width: TEXT_WIDTH, color: 'white' }
  drawTitle(paint, holder, title, { y: 78, size: 14, color: 'white' })
  lines.forEach((line, row) =>
    paint.drawFitted(line, 80, baselines[row] ?? 0, TEXT_WIDTH, { size: 15, color: 'white' }),
  )
  paint.drawImage(code, 50, 151, 255, 255)
  paint.drawTextEslipse(CAPTION, 20, 421, TEXT_WIDTH, { size: 15, color: INK })
  return exportCanvas(paint.ctx, '邀请患者.png')
}

export const drawPeerPoster: DrawPoster = async (holder, qrCode) => {
  const [avatar, code, frame] = await loadPictures(holder, qrCode, framePicture)
  const paint = new Paint(posterCanvas())
  const lines = careSiteLines(holder)
  // How far everything below the workplace moves down if the workplace takes two lines.
  const shift = lines.length > 1 ? 10 : 0
  const invitation = { bold: 'bold', size: 16, color: INK } as const
  const title = { x: 50, y: 108, gap: 30, width: 250, color: INK }
  const tag = { y: 106, size: 14, color: '#386EF5', bg: 'rgba(56, 110, 245, 0.1)' }

  paint.drawRoundedRect(paint.rect(30, 40, 300, 460), 10, '#ffffff')
  paint.drawAvatar(avatar, 80, 38, AVATAR_REFERENCE)
  drawTitle(paint, holder, title, tag)
  lines.forEach((line, row) =>
    paint.drawFitted(line, 50, 138 + 20 * row, TEXT_WIDTH, { size: 15, color: INK }),
  )
  paint.drawImage(frame, 65, 171 + shift, 230, 230)
  paint.drawImage(code, 70, 176 + shift, 220, 220)
  paint.drawTextEslipse('邀您加入Tavio，', 118, 438 + shift, TEXT_WIDTH, invitation)
  paint.drawTextEslipse('一起开启患者云查房，探寻科研方向', 54, 468 + shift, TEXT_WIDTH, invitation)
  return exportCanvas(paint.ctx, '邀请同行.png')
}
