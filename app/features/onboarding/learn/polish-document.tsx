import { MousePointer2 } from 'lucide-react'
import { motion } from 'motion/react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { prefersStillness } from '../../../components/stillness'
import { offerSelections } from '../../../dictation/host-selection'
import { useIsWindowVisible } from '../../../dictation/window-visibility'
import { POLISH_SAMPLE } from './phases'

const HINT = 'Say what you want changed'
const SWEEP_MS = 2000
const SWEEP = { x: [20, 30, 210, 250], y: [8, 22, 58, 96], opacity: [0, 1, 1, 0] }
const SWEEP_PACE = {
  duration: SWEEP_MS / 1000,
  times: [0, 0.15, 0.6, 1],
  ease: [0.22, 1, 0.36, 1] as const,
  opacity: { duration: SWEEP_MS / 1000, times: [0, 0.1, 0.9, 1], ease: 'linear' as const },
}

/** The selected text, which a command changes, and the text around it, which stays. */
export interface SelectedText {
  before: string
  text: string
  after: string
}

/**
 * Reads the selection of the field. When nothing is selected, all of the text is meant. A line break at the end of the
 * selection stays where it is.
 */
function selectedIn({ value, selectionStart, selectionEnd }: HTMLTextAreaElement): SelectedText {
  const text = value.slice(selectionStart, selectionEnd).trim()
  if (!text) return { before: '', text: value, after: '' }
  const start = value.indexOf(text, selectionStart)
  return { before: value.slice(0, start), text, after: value.slice(start + text.length) }
}

interface PolishDocumentProps {
  /** What the last command made of the text; empty before the first one. */
  output: string
  /** Whether a command is being spoken or carried out. */
  isBusy: boolean
  onSelected(selected: SelectedText): void
}

/** A note that selects itself, as if somebody had drawn the mouse over it. */
export function PolishDocument({ output, isBusy, onSelected }: PolishDocumentProps) {
  const isVisible = useIsWindowVisible()
  const field = useRef<HTMLTextAreaElement>(null)
  const [text, setText] = useState(output || POLISH_SAMPLE)
  const [lastOutput, setLastOutput] = useState(output)
  if (output !== lastOutput) {
    setLastOutput(output)
    if (output) setText(output)
  }

  const selections = useRef<ReturnType<typeof offerSelections>>(null)
  const isSwept = useRef(false)
  const select = useEffectEvent(() => {
    isSwept.current = true
    // The field is scrolled into view before its text is selected, because the widget's bubble opens where the text is
    // then.
    field.current!.scrollIntoView({ block: 'nearest', behavior: 'instant' })
    selections.current?.selectAll()
    onSelected(selectedIn(field.current!))
  })
  useEffect(() => {
    if (!isVisible) return
    const offered = offerSelections(field.current!, HINT)
    selections.current = offered
    const timer = setTimeout(() => select(), SWEEP_MS)
    return () => {
      clearTimeout(timer)
      selections.current = null
      offered.end()
    }
  }, [isVisible])
  // The bubble goes while somebody speaks. The next command is for the text that this one has made, in which nothing is
  // selected yet, or for the same one when nothing was heard.
  useEffect(() => {
    if (isBusy || !isSwept.current) return
    const { selectionStart, selectionEnd } = field.current!
    if (selectionStart === selectionEnd) select()
    else selections.current?.offer()
  }, [isBusy])

  return (
    <div className="relative overflow-hidden">
      <textarea
        ref={field}
        dir="auto"
        aria-label="Document"
        spellCheck={false}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onFocus={({ target }) => target.select()}
        onSelect={({ currentTarget }) => onSelected(selectedIn(currentTarget))}
        className="block h-36 w-full scroll-mb-4 resize-none bg-card px-6 py-5 short:h-28 short:py-3 text-lead text-ink select-text outline-none"
      />
      {!prefersStillness() && (
        <motion.span
          aria-hidden
          className="pointer-events-none absolute top-0 left-0 text-ink-strong"
          initial={{ opacity: 0 }}
          animate={SWEEP}
          transition={SWEEP_PACE}
        >
          <MousePointer2 className="size-5 fill-white" />
        </motion.span>
      )}
    </div>
  )
}
