import type { TeamTextKind } from './api'

export const TEXT_TITLES: Record<TeamTextKind, string> = { specialty: '团队介绍', intro: '擅长领域' }

export const isTextKind = (kind?: string): kind is TeamTextKind => kind === 'specialty' || kind === 'intro'
