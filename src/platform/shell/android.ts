import { registerPlugin, type PermissionState } from '@capacitor/core'
import type { PermissionKey } from '../permissions'
import type { Providers } from '../providers'
import { toBase64 } from './base64'

/** The Android project's own plug-in, which the shell's build generates: `scripts/shell/PhonePlugin.java`. */
export interface PhonePlugin {
  checkPermissions(): Promise<PermissionStates>
  /** Asks for permissions. A refusal for good gives "denied", one for this time "prompt-with-rationale". */
  requestPermissions(options: { permissions: PermissionKey[] }): Promise<PermissionStates>
  openSettings(): Promise<void>
  savePicture(options: { data: string; type: string }): Promise<void>
  openFile(options: { data: string; name: string }): Promise<void>
  paintStatusBar(options: { color: string; isDark: boolean }): Promise<void>
  clearCache(): Promise<void>
}

type PermissionStates = Partial<Record<PermissionKey, PermissionState>>

const Phone = registerPlugin<PhonePlugin>('Phone')

/** What the Android shell itself can do for the app. */
export const services: Partial<Providers> = {
  permissions: {
    check: async (key) => (await Phone.checkPermissions())[key] === 'granted',
    async request(key) {
      const state = (await Phone.requestPermissions({ permissions: [key] }))[key]
      if (state === 'granted') return state
      return state === 'denied' ? 'blocked' : 'denied'
    },
    openSettings: () => Phone.openSettings(),
  },

  album: {
    save: async (picture) => Phone.savePicture({ data: await toBase64(picture), type: picture.type }),
  },

  files: { open: async (file, name) => Phone.openFile({ data: await toBase64(file), name }) },

  cache: { clear: () => Phone.clearCache() },
}

export const paintStatusBar = (color: string, isDark: boolean) => Phone.paintStatusBar({ color, isDark })
