let opened = ''

/** Remembers the title of a tapped banner. The visit of its web page is reported under this title. */
export const noteBanner = (title = '') => void (opened = title)
export const bannerTitle = () => opened
