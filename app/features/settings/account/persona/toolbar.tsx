/*
 * Gives the persona editor its buttons for headings, bold, italics, lists and links. The pressed
 * look is read from the editor's state, and each click runs a chain of commands on that same
 * editor, so the toolbar keeps no copy of the formatting. Only the link needs a further step: its
 * button opens a dialog, and the answer goes to setLink.
 */
import { type Editor, useEditorState } from '@tiptap/react'
import { Bold, Heading2, Italic, Link, List, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { TextDialog } from '../../../../components/text-dialog'
import { IconButton } from '../../../../components/ui/icon-button'
import { Tooltip } from '../../../../components/ui/tooltip'

interface ToolbarButtonProps {
  active: boolean
  onClick(): void
  title: string
  icon: LucideIcon
}

function ToolbarButton({ active, onClick, title, icon: Icon }: ToolbarButtonProps) {
  return (
    <Tooltip text={title}>
      <IconButton
        label={title}
        aria-pressed={active}
        // A press must not take the focus, so that the text keeps its selection.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClick}
        className="aria-pressed:bg-accent-soft/60 aria-pressed:text-ink-strong"
      >
        <Icon className="size-4" aria-hidden />
      </IconButton>
    </Tooltip>
  )
}

/**
 * Without an editor nothing is shown. Tools is a component of its own so that its hooks can count
 * on having one.
 */
export function PersonaToolbar({ editor }: { editor: Editor | null }) {
  return editor && <Tools editor={editor} />
}

function Tools({ editor }: { editor: Editor }) {
  const [isLinking, setLinking] = useState(false)
  // Follows the editor's transactions, so that the buttons also change when only the cursor moves.
  const is = useEditorState({
    editor,
    selector: () => ({
      heading: editor.isActive('heading', { level: 2 }),
      bold: editor.isActive('bold'),
      italic: editor.isActive('italic'),
      list: editor.isActive('bulletList'),
      link: editor.isActive('link'),
    }),
  })
  // Begins a new chain for each click and puts the focus back into the text. Nothing happens until
  // run() is called.
  const change = () => editor.chain().focus()

  // A null answer closes the dialog and leaves the text alone, while an empty or blank one removes
  // the link.
  function setLink(answer: string | null): void {
    setLinking(false)
    if (answer === null) return
    const href = answer.trim()
    // With the cursor merely inside a link, this widens the selection to the whole of it, so that
    // the link is changed or removed in full and not split.
    const link = change().extendMarkRange('link')
    if (href) link.setLink({ href }).run()
    else link.unsetLink().run()
  }

  return (
    <div role="toolbar" aria-label="Format" className="flex gap-0.5">
      <ToolbarButton
        active={is.heading}
        onClick={() => change().toggleHeading({ level: 2 }).run()}
        title="Heading"
        icon={Heading2}
      />
      <ToolbarButton active={is.bold} onClick={() => change().toggleBold().run()} title="Bold" icon={Bold} />
      <ToolbarButton
        active={is.italic}
        onClick={() => change().toggleItalic().run()}
        title="Italic"
        icon={Italic}
      />
      <ToolbarButton
        active={is.list}
        onClick={() => change().toggleBulletList().run()}
        title="Bullet list"
        icon={List}
      />
      <ToolbarButton active={is.link} onClick={() => setLinking(true)} title="Link" icon={Link} />
      {isLinking && (
        <TextDialog
          title="Paste the link URL"
          defaultValue={editor.getAttributes('link').href ?? 'https://'}
          onAnswer={setLink}
        />
      )}
    </div>
  )
}
