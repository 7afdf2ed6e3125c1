import { dropStrayTaps } from '@/platform/doubleTap'

// Drops stray taps. This must run before any import that listens for touches.
dropStrayTaps()
