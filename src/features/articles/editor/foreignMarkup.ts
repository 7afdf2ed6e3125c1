import { Extension, Node } from '@tiptap/core'

/**
 * The one style that each kind of element keeps in a text from elsewhere. A table cell loses its width, which was meant
 * for a wider page.
 */
const KEPT_STYLE = {
  paragraph: 'text-indent',
  heading: 'text-indent',
  image: 'width',
  video: 'width',
  tableCell: 'background-color',
  tableHeader: 'background-color',
}

const Style = Extension.create({
  name: 'keptStyle',
  addGlobalAttributes: () =>
    Object.entries(KEPT_STYLE).map(([type, name]) => ({
      types: [type],
      attributes: {
        style: {
          default: null,
          parseHTML({ style }) {
            const value = style.getPropertyValue(name)
            return value ? `${name}: ${value}` : null
          },
        },
      },
    })),
})

const Video = Node.create({
  name: 'video',
  group: 'inline',
  inline: true,
  atom: true,
  addAttributes: () => ({
    src: {
      parseHTML: (video) => video.getAttribute('src') ?? video.querySelector('source')?.getAttribute('src'),
    },
    poster: {},
    controls: { default: '' },
  }),
  parseHTML: () => [{ tag: 'video' }],
  renderHTML: ({ HTMLAttributes }) => ['video', HTMLAttributes],
})

/** Markup for which the editor has no button, but which a text from elsewhere may contain. The editor keeps it. */
export const FOREIGN_MARKUP = [Style, Video]
