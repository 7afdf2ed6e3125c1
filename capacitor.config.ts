import type { CapacitorConfig } from '@capacitor/cli'

export default {
  appId: 'app.tavio.doctor',
  appName: 'Tavio',
  webDir: 'dist',
  backgroundColor: '#ffffff',
} satisfies CapacitorConfig
