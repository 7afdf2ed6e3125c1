import type { Component } from 'vue'

/** The icon of a card, and the colour of the tile behind it. */
export interface CardIconLook {
  background: string
  icon: Component
}
