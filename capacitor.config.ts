import type { CapacitorConfig } from '@capacitor/cli'
import { dependencies } from './package.json'

/** On Android, `scripts/shell/PhonePlugin.java` does what these do. */
const ONLY_ON_IOS = ['@capacitor/filesystem', '@capacitor/share', '@capacitor/status-bar']

export default {
  appId: 'app.tavio.doctor',
  appName: 'Tavio',
  webDir: 'dist',
  backgroundColor: '#ffffff',
  android: { includePlugins: Object.keys(dependencies).filter((name) => !ONLY_ON_IOS.includes(name)) },
} satisfies CapacitorConfig
