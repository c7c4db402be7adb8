import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { glide } from '../../components/stillness'
import { offerSelections } from '../../dictation/host-selection'
import { useIsWindowInFront } from '../../dictation/window-focus'

const SCROLL_AFTER_MS = 450
const SELECT_AFTER_MS = 1500
/** After this time without a change, a typed text counts as finished. */
const TYPED_AFTER_MS = 1000

interface PolishedOutputDemoProps {
  text: string
  onOutputText(text: string): void
  /** What the widget says beside the selected text. */
  selectionHint: string
  caption?: string
  autoHighlight?: boolean
}

/** Shows the text of a take in a field, which selects it by itself, so that the widget can work on it. */
export function PolishedOutputDemo(props: PolishedOutputDemoProps) {
  const { text, onOutputText, selectionHint, caption, autoHighlight = true } = props
  const isInFront = useIsWindowInFront()
  const [content, setContent] = useState(text)
  const field = useRef<HTMLTextAreaElement>(null)
  const column = useRef<HTMLDivElement>(null)
  const [isSelected, setSelected] = useState(!autoHighlight)

  useEffect(() => setContent(text), [text])
  const isTyped = content !== text
  const tell = useEffectEvent(onOutputText)
  useEffect(() => {
    if (!isTyped) return tell(content)
    // Typed text is reported after a pause: the report may bring a new field, which would lose the next letter.
    const timer = setTimeout(() => tell(content), TYPED_AFTER_MS)
    return () => clearTimeout(timer)
  }, [content, isTyped])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the field grows with what it holds.
  useEffect(() => {
    const area = field.current!
    area.style.height = 'auto'
    area.style.height = `${area.scrollHeight}px`
  }, [content])

  const hasKeyboard = useRef(true)
  const select = useEffectEvent((selections: ReturnType<typeof offerSelections>) => {
    // Text that somebody is typing is not selected: the next letter would take its place.
    if (isTyped || !hasKeyboard.current) return setSelected(true)
    column.current!.scrollTop = column.current!.scrollHeight
    selections.selectAll()
    setSelected(true)
  })
  // The widget's bubble goes when the user turns to another program, and is there again when they come back. Whoever has
  // gone on to something else in the page, or with Tab past its end, comes back to that.
  useEffect(() => {
    if (!autoHighlight || !isInFront) return
    const area = field.current!
    if (hasKeyboard.current) area.focus({ preventScroll: true })
    const selections = offerSelections(area, selectionHint)
    const timers = [
      setTimeout(() => {
        column.current?.scrollTo({ top: column.current.scrollHeight, behavior: glide() })
      }, SCROLL_AFTER_MS),
      setTimeout(() => select(selections), SELECT_AFTER_MS),
    ]
    return () => {
      for (const timer of timers) clearTimeout(timer)
      hasKeyboard.current = document.activeElement === area
      area.blur()
      selections.end()
    }
  }, [autoHighlight, isInFront, selectionHint])

  return (
    <div ref={column} className="scrollbar-none h-full overflow-y-auto">
      {caption && (
        <p className="mb-2 animate-appear border-l-2 border-accent pl-2.5 text-caption text-ink-soft [animation-delay:1.6s]">
          {caption}
        </p>
      )}
      <div className="relative">
        <textarea
          ref={field}
          rows={4}
          dir="auto"
          aria-label="Your text"
          value={content}
          onChange={(event) => setContent(event.target.value)}
          className="scrollbar-none block w-full resize-none bg-transparent text-ink select-text outline-none selection:bg-basic"
        />
        {!isSelected && (
          <>
            {/* This element is as large as the text. */}
            <span
              aria-hidden
              className="pointer-events-none absolute top-0 left-0 max-w-full origin-left animate-sweep rounded-[4px] bg-basic/45 wrap-break-word whitespace-pre-wrap text-transparent"
            >
              {content}
            </span>
            <CursorIcon className="pointer-events-none absolute animate-point" />
          </>
        )}
      </div>
    </div>
  )
}

const CursorIcon = ({ className }: { className?: string }) => (
  <svg width="18" height="22" viewBox="0 0 18 22" className={className} aria-hidden>
    <path
      d="M2 1.5v15.2l3.9-3.6 2.5 6 2.9-1.2-2.5-5.9h5.3z"
      className="fill-ink-strong stroke-white"
      strokeWidth="1.5"
      strokeLinejoin="round"
    />
  </svg>
)
