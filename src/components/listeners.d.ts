import 'vue'

/**
 * Events that a component passes on from its root element without declaring them. The type `never` allows a component
 * to declare the same event with a type of its own.
 */
declare module 'vue' {
  interface AllowedComponentProps {
    onClick?: (event: never) => void
    onFocusin?: (event: never) => void
    onFocusout?: (event: never) => void
  }
}
