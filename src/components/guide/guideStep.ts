/** The doctor's answer to one step of a guide: skip, next or done. */
export type GuideAnswer = 'isReset' | 'isNext' | 'isDone'

/** One step of a guide, which explains one element of a page. */
export interface GuideStep {
  /** The id of the element that stays lit. */
  showID: string
  /** The tip in words: the picture's description, or a bubble of its own where there is no picture. */
  showMessage: string
  popover?: Partial<Record<GuideAnswer, boolean>> & {
    showImage?: string
    /** The width of the picture, in rpx. */
    showImageWidth?: number
    /** The address of a page that opens when the picture is tapped. */
    showImageClick?: string
    /**
     * The place of the tip. `top`, the default: under the lit element. `center`: above it. `realtop`: at the top of the
     * screen.
     */
    position?: 'top' | 'center' | 'realtop'
    btnAlign?: 'left' | 'center' | 'right'
    doneText?: string
    showClose?: boolean
  }
}
