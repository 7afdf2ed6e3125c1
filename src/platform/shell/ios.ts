import { registerPlugin } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import type { Providers } from '../providers'
import { toBase64 } from './base64'

/** The iOS project's own plug-in, in `scripts/shell/AppDelegate.swift`. */
const Phone = registerPlugin<{ clearCache(): Promise<void> }>('Phone')

const SAVED = 'com.apple.UIKit.activity.SaveToCameraRoll'

/** Opens the system's share sheet for a file. Returns what the doctor chose there; undefined for nothing. */
async function handOver(file: Blob, name: string): Promise<string | undefined> {
  const [{ Directory, Filesystem }, { Share }] = await Promise.all([
    import('@capacitor/filesystem'),
    import('@capacitor/share'),
  ])
  const place = { path: name, directory: Directory.Cache }
  const { uri } = await Filesystem.writeFile({ ...place, data: await toBase64(file) })
  try {
    return (await Share.share({ files: [uri] })).activityType
  } catch (error) {
    if ((error as Error).message !== 'Share canceled') throw error
  } finally {
    await Filesystem.deleteFile(place)
  }
}

/** What the iOS shell itself can do for the app. */
export const services: Partial<Providers> = {
  // All permissions count as granted: the system asks by itself when a device is first used.
  permissions: {
    check: async () => true,
    request: async () => 'granted',
    openSettings: async () => location.assign('app-settings:'),
  },

  album: {
    async save(picture) {
      const ending = picture.type.replace(/^image\/(\w+).*/, '$1') || 'jpg'
      return (await handOver(picture, `tavio-${Date.now()}.${ending}`)) === SAVED
    },
  },

  files: { open: async (file, name) => void (await handOver(file, name)) },

  cache: { clear: () => Phone.clearCache() },
}

/** Sets only the colour of the status bar's icons, since the page itself shows behind them. */
export const paintStatusBar = (_color: string, isDark: boolean) =>
  StatusBar.setStyle({ style: isDark ? Style.Dark : Style.Light })
