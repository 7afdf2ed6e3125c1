/** The doctor's answer: skip, next or done. */
export type GuideAnswer = 'isReset' | 'isNext' | 'isDone'

export interface GuideStep {
  /** The id of the element that stays lit. */
  showID: string
  /** The tip in words: the picture's description, or a bubble of its own where there is no picture. */
  showMessage: string
  popover?: Partial<Record<GuideAnswer, boolean>> & {
    showImage?: string
    /** In rpx. */
    showImageWidth?: number
    /** A page to open when the picture is tapped. */
    showImageClick?: string
    /** `top`, the default: under the lit element. `center`: above it. `realtop`: at the top of the screen. */
    position?: 'top' | 'center' | 'realtop'
    btnAlign?: 'left' | 'center' | 'right'
    doneText?: string
    showClose?: boolean
  }
}
