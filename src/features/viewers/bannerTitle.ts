let opened = ''

/** The banner through which a web page is opened: the visit is reported under its title. */
export const noteBanner = (title = '') => void (opened = title)
export const bannerTitle = () => opened
