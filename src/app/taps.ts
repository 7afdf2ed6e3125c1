import { dropStrayTaps } from '@/platform/doubleTap'

// Before the first import that listens for touches.
dropStrayTaps()
