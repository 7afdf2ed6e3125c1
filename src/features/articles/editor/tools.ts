import type { ChainedCommands, Editor } from '@tiptap/vue-3'
import type { Component } from 'vue'
import IconCentre from '~icons/tabler/align-center'
import IconRight from '~icons/tabler/align-right'
import IconUndo from '~icons/tabler/arrow-back-up'
import IconRedo from '~icons/tabler/arrow-forward-up'
import IconBold from '~icons/tabler/bold'
import IconHeading from '~icons/tabler/heading'
import IconItalic from '~icons/tabler/italic'
import IconDivider from '~icons/tabler/separator'
import IconUnderline from '~icons/tabler/underline'

export interface Tool {
  title: string
  icon: Component
  apply: (chain: ChainedCommands) => ChainedCommands
  isOn?: (editor: Editor) => boolean
}

const mark = (title: string, icon: Component, name: string): Tool => ({
  title,
  icon,
  apply: (chain) => chain.toggleMark(name),
  isOn: (editor) => editor.isActive(name),
})

const alignment = (title: string, icon: Component, textAlign: string): Tool => ({
  title,
  icon,
  apply: (chain) => chain.toggleTextAlign(textAlign),
  isOn: (editor) => editor.isActive({ textAlign }),
})

export const EDIT_TOOLS: Tool[] = [
  { title: '分割线', icon: IconDivider, apply: (chain) => chain.setHorizontalRule() },
  { title: '撤销', icon: IconUndo, apply: (chain) => chain.undo() },
  { title: '重做', icon: IconRedo, apply: (chain) => chain.redo() },
]

export const STYLE_TOOLS: Tool[] = [
  mark('加粗', IconBold, 'bold'),
  mark('斜体', IconItalic, 'italic'),
  mark('下划线', IconUnderline, 'underline'),
  {
    title: '标题',
    icon: IconHeading,
    // Turns a heading of any level back into a paragraph, since a loaded text may have other levels than 2.
    apply: (chain) =>
      chain.command(({ editor, commands }) =>
        editor.isActive('heading') ? commands.setParagraph() : commands.setHeading({ level: 2 }),
      ),
    isOn: (editor) => editor.isActive('heading'),
  },
  alignment('居中', IconCentre, 'center'),
  alignment('居右', IconRight, 'right'),
]
