/*
 * Lets somebody write a persona as rich text, have it refined, go back a step or return to the
 * template. The text lives in the tiptap editor; currentMd is its copy as Markdown, used for the
 * word limit and to tell whether the suggestion still stands. Changes reach the parent through
 * report, which passes null in place of an untouched suggestion. Texts put in by code go through
 * load, and the loaded ref remembers how the editor wrote them, so that its own manner of writing
 * doesn't pass for an edit.
 */
import { type Editor, EditorContent, useEditor } from '@tiptap/react'
import { RotateCcw, Undo2, WandSparkles } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useAnalytics } from '../../../../analytics/use-analytics'
import { toUserMessage } from '../../../../api/errors'
import { Button } from '../../../../components/ui/button'
import { showErrorToast } from '../../../../components/ui/toasts'
import { Tooltip } from '../../../../components/ui/tooltip'
import { useOptimizePrompt } from '../../../../dictation/prompt-refinement'
import { getEditorMarkdown, personaExtensions } from './extensions'
import { countWords, PERSONA_WORD_LIMIT } from './persona-text'
import { PersonaToolbar } from './toolbar'

const NOT_REFINED = "Couldn't refine your persona. Please try again."

const textLook =
  'min-h-44 px-4 py-3 outline-none select-text [&_a]:text-accent-strong [&_a]:underline [&_blockquote]:border-l-3 [&_blockquote]:border-line-strong [&_blockquote]:pl-3 [&_code]:rounded-small [&_code]:bg-paper [&_code]:px-1 [&_h2]:text-lead [&_h2]:font-semibold [&_h2]:text-ink-strong [&_h3]:font-semibold [&_h3]:text-ink-strong [&_ol]:list-decimal [&_ol]:pl-5 [&_strong]:font-semibold [&_strong]:text-ink-strong [&_ul]:list-disc [&_ul]:pl-5 [&>*+*]:mt-2 [&>*+h2]:mt-4 [&_.is-editor-empty]:before:pointer-events-none [&_.is-editor-empty]:before:float-left [&_.is-editor-empty]:before:h-0 [&_.is-editor-empty]:before:text-ink-soft [&_.is-editor-empty]:before:content-[attr(data-placeholder)]'

interface PersonaEditorInlineProps {
  /** The persona in the account; empty when there is none yet. */
  savedPersona: string
  /** What was written in its place before, and isn't saved yet. */
  writtenPersona: string | null
  /** The text that the editor begins with when there is no persona yet. */
  template: string
  /** Called with the text at the start and after every change; with null while it is just what was suggested. */
  onChange(markdown: string | null): void
  /** Called with what is suggested while it stands there unchanged, and with null from then on. */
  onSuggest(markdown: string | null): void
}

export function PersonaEditorInline(props: PersonaEditorInlineProps) {
  const { savedPersona, writtenPersona, template, onChange, onSuggest } = props
  const { capture } = useAnalytics()
  const { mutateAsync: refinePrompt, isPending: isRefining } = useOptimizePrompt()
  // Fixed at mount: when the template prop changes later, neither this nor the text in the editor
  // follows. To begin with another text, the parent has to mount the component anew with another
  // key.
  const [suggestion] = useState(() => (savedPersona.trim() ? null : template))
  // Because of ??, a persona that was emptied but not saved yet ('') still wins over the template;
  // only null falls through.
  const [initialText] = useState(() => writtenPersona ?? suggestion ?? savedPersona.trim())
  const [currentMd, setCurrentMd] = useState(initialText)
  /** The text before the last refinement, to which the user can go back. */
  const [previousMd, setPreviousMd] = useState<string | null>(null)
  /** The text that was loaded, and how the editor writes it in its own manner: that difference is no change. */
  const loaded = useRef({ text: initialText, written: initialText })

  // The match is exact, so a single added space turns the suggestion into a text of its own. Once
  // a persona is saved, the same words no longer count as suggested.
  const isSuggestion = (markdown: string) => savedPersona.trim() === '' && markdown === suggestion
  const shownSuggestion = isSuggestion(currentMd) ? suggestion : null
  // The cleanup takes the suggestion back when it is edited and when the editor goes away. A
  // parent that passes a new onSuggest at each render makes this run each time.
  useEffect(() => {
    onSuggest(shownSuggestion)
    return () => onSuggest(null)
  }, [shownSuggestion, onSuggest])

  function report(markdown: string): void {
    setCurrentMd(markdown)
    onChange(isSuggestion(markdown) ? null : markdown)
  }
  // Reports the text as it was given, not as the editor writes it, so that loading alone changes
  // nothing.
  function keepLoaded(editor: Editor, text: string): void {
    loaded.current = { text, written: getEditorMarkdown(editor) }
    report(text)
  }

  const editor = useEditor({
    extensions: personaExtensions,
    content: initialText,
    autofocus: 'end',
    editorProps: {
      attributes: {
        class: textLook,
        role: 'textbox',
        'aria-multiline': 'true',
        'aria-label': 'Your persona',
      },
    },
    onCreate: ({ editor: created }) => keepLoaded(created, initialText),
    onUpdate({ editor: changed }) {
      const markdown = getEditorMarkdown(changed)
      const { text, written } = loaded.current
      // If a list was loaded with * and the editor writes it with -, typing a letter and deleting
      // it again gives the form with -. That equals written, so the text with * is reported and no
      // change is seen.
      report(markdown === written ? text : markdown)
    },
  })

  // The false keeps setEditable from emitting an update, which would run onUpdate though no text
  // has changed. The editor is locked while refining because the answer replaces the whole text,
  // along with anything typed meanwhile.
  useEffect(() => editor.setEditable(!isRefining, false), [editor, isRefining])

  function load(text: string): void {
    // An update emitted here would reach onUpdate while loaded still describes the text before.
    // keepLoaded does the reporting instead.
    editor.commands.setContent(text, { emitUpdate: false })
    keepLoaded(editor, text)
  }

  async function refine(): Promise<void> {
    const prompt = getEditorMarkdown(editor).trim()
    if (!prompt)
      return showErrorToast('Write something about your persona first, then Wembrix can refine it.')
    capture('prompt_enhanced', {
      context: 'persona',
      feature: 'account',
      object_type: 'persona',
      word_count: countWords(prompt),
    })
    try {
      const refined = await refinePrompt({ prompt, source: 'persona', fallbackMessage: NOT_REFINED })
      // An answer equal to the prompt leaves nothing to undo. The component may also have been
      // unmounted during the wait, and a destroyed editor can't take the text.
      if (refined === prompt || editor.isDestroyed) return
      setPreviousMd(prompt)
      load(refined)
    } catch (error) {
      showErrorToast(toUserMessage(error, NOT_REFINED))
    }
  }

  // Serves two buttons: Undo passes the text before the last refinement, Reset passes the
  // template. Both clear previousMd, so there is one step back at most, and none after a reset.
  function undo(text: string): void {
    load(text)
    setPreviousMd(null)
  }

  // Exactly PERSONA_WORD_LIMIT words are still within the limit. Going over it only colours the
  // border here and doesn't stop the typing.
  const isOverLimit = countWords(currentMd) > PERSONA_WORD_LIMIT
  return (
    <div
      className={`rounded-card border bg-card text-ink transition-colors ${
        isOverLimit
          ? 'border-danger'
          : 'border-edge focus-within:border-accent-strong focus-within:ring-3 focus-within:ring-accent-soft'
      }`}
    >
      <div className="flex items-center gap-1 border-b border-line p-1.5">
        <PersonaToolbar editor={editor} />
        <span className="flex-1" />
        {previousMd !== null && !isRefining && (
          <Tooltip text="Undo refine">
            <Button look="ghost" size="small" onClick={() => undo(previousMd)}>
              <Undo2 className="size-3.5" aria-hidden />
              Undo
            </Button>
          </Tooltip>
        )}
        <Tooltip text="Reset to the suggested template">
          <Button look="ghost" size="small" disabled={isRefining} onClick={() => undo(template)}>
            <RotateCcw className="size-3.5" aria-hidden />
            Reset
          </Button>
        </Tooltip>
        <Tooltip text="Let Wembrix refine this persona">
          <Button
            look="secondary"
            size="small"
            aria-disabled={isRefining}
            className="w-33"
            onClick={() => isRefining || void refine()}
          >
            <WandSparkles className={`size-3.5 ${isRefining ? 'animate-pulse' : ''}`} aria-hidden />
            {isRefining ? 'Refining…' : 'Refine with AI'}
          </Button>
        </Tooltip>
      </div>
      <EditorContent editor={editor} />
    </div>
  )
}
