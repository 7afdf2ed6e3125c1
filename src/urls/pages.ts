import type { Component } from 'vue'
import type { Route } from './pageTable'

/** What a feature's `routes.ts` exports: its routes, each with a lazily loaded page. */
export type Pages = Partial<Record<Route, () => Promise<{ default: Component }>>>
