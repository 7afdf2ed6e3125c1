import type { Component } from 'vue'

export interface CardIconLook {
  background: string
  icon: Component
}
