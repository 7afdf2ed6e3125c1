import 'vue'

/** Events that a component need not declare to pass them on from its root element. `never` leaves its own their type. */
declare module 'vue' {
  interface AllowedComponentProps {
    onClick?: (event: never) => void
    onFocusin?: (event: never) => void
    onFocusout?: (event: never) => void
  }
}
