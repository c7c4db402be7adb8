import { Placeholder } from '@tiptap/extension-placeholder'
import type { Editor } from '@tiptap/react'
import { StarterKit } from '@tiptap/starter-kit'
import { Markdown, type MarkdownStorage } from 'tiptap-markdown'

/** The editor knows text with some structure, and nothing that Markdown could not keep. */
export const personaExtensions = [
  StarterKit.configure({
    heading: { levels: [2, 3] },
    codeBlock: false,
    horizontalRule: false,
    strike: false,
    underline: false,
    link: {
      openOnClick: false,
      autolink: true,
      HTMLAttributes: { rel: 'noopener noreferrer', target: null },
    },
  }),
  Placeholder.configure({
    placeholder: "Describe how you write: tone, quirks, dos and don'ts. Wembrix will match your voice.",
  }),
  Markdown.configure({
    html: false,
    tightLists: true,
    linkify: true,
    breaks: false,
    transformPastedText: true,
  }),
]

/** Finds links in Markdown whose text is their address, such as "[ada@x.com](mailto:ada@x.com)". */
const SELF_LINK = /(^|[\s(])\[([^\]\s]+)\]\((?:mailto:|http:\/\/)\2\)(?![\w/@-])/gm

/** Gives the editor's text as Markdown; empty when the editor has no way to write it. */
export function getEditorMarkdown(editor: Editor): string {
  const { markdown } = editor.storage as { markdown?: MarkdownStorage }
  return markdown?.getMarkdown().replace(SELF_LINK, '$1$2') ?? ''
}
