import type { Component } from 'vue'
import IconHospital from '~icons/tabler/building-hospital'
import IconCalendar from '~icons/tabler/calendar-heart'
import IconGift from '~icons/tabler/gift'
import IconCare from '~icons/tabler/heart-handshake'
import IconMicroscope from '~icons/tabler/microscope'
import IconMoon from '~icons/tabler/moon-stars'
import IconSparkles from '~icons/tabler/sparkles'
import IconSun from '~icons/tabler/sun'
import IconSunrise from '~icons/tabler/sunrise'
import IconTrophy from '~icons/tabler/trophy'
import IconTeam from '~icons/tabler/users-group'

interface Scene {
  /** The colours of the sky, from the top down to the horizon. */
  sky: [string, string]
  hills: string
  icon: Component
  /** Whether the scene is so dark that its text is light. */
  dark?: boolean
}

const scenes = {
  cover: { sky: ['#14225e', '#4a6fe6'], hills: '#1b2f86', icon: IconSparkles, dark: true },
  hospital: { sky: ['#dbe8ff', '#f7faff'], hills: '#386ef5', icon: IconHospital },
  teams: { sky: ['#d6f4ea', '#f7fffb'], hills: '#12875f', icon: IconTeam },
  care: { sky: ['#ffe2e3', '#fff9f5'], hills: '#dd435c', icon: IconCare },
  year: { sky: ['#ffebcf', '#fffcf4'], hills: '#d2690a', icon: IconCalendar },
  night: { sky: ['#0c1238', '#40388f'], hills: '#1d1a5a', icon: IconMoon, dark: true },
  dawn: { sky: ['#34408f', '#e58a72'], hills: '#6b3f7d', icon: IconSunrise, dark: true },
  day: { sky: ['#1650c8', '#5aaeea'], hills: '#14589f', icon: IconSun, dark: true },
  research: { sky: ['#e6dfff', '#fbf9ff'], hills: '#7357e0', icon: IconMicroscope },
  award: { sky: ['#fff0c4', '#fffdf5'], hills: '#b87708', icon: IconTrophy },
  closing: { sky: ['#d3e2ff', '#fdf3f6'], hills: '#386ef5', icon: IconGift },
} satisfies Record<string, Scene>

export type SceneName = keyof typeof scenes

/** The backgrounds of the posters. */
export const SCENES: Record<SceneName, Scene> = scenes
