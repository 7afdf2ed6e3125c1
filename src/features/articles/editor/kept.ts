import { Extension, Node } from '@tiptap/core'

const STYLES = ['text-indent', 'width', 'background-color']

function keptStyle({ style }: HTMLElement) {
  const kept = STYLES.flatMap((name) => {
    const value = style.getPropertyValue(name)
    return value ? `${name}: ${value}` : []
  })
  return kept.join('; ') || null
}

const BlockStyle = Extension.create({
  name: 'blockStyle',
  addGlobalAttributes: () => [
    {
      types: ['paragraph', 'heading', 'image', 'tableCell', 'tableHeader'],
      attributes: { style: { default: null, parseHTML: keptStyle } },
    },
  ],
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
    style: { default: null, parseHTML: keptStyle },
  }),
  parseHTML: () => [{ tag: 'video' }],
  renderHTML: ({ HTMLAttributes }) => ['video', HTMLAttributes],
})

/** What the editor has no button for, and a body that was written elsewhere may hold. An edit beside it leaves it alone. */
export const KEPT = [BlockStyle, Video]
