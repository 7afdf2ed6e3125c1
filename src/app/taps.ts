import { dropStrayTaps } from '@/platform/doubleTap'

// This must run before any import that listens for touches.
dropStrayTaps()
