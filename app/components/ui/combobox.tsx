/*
 * A text field with a list of suggestions below it. The caller owns the text; the component keeps
 * whether the list is open, whether somebody is typing and which row is highlighted. From the text
 * and the options `offersFor` makes the rows, and the keyboard, the pointer and the drawing all
 * refer to these by index. The focus stays in the field while the list is used, so
 * `aria-activedescendant` tells screen readers which row is highlighted.
 */
import { Check, ChevronDown } from 'lucide-react'
import { Popover } from 'radix-ui'
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { inputLook } from './field'

interface ComboboxProps {
  /** The text of the field. It may be any text: the list only offers some. */
  value: string
  /**
   * Called at each change of the typed text, and once more with the option that is chosen.
   */
  onChange(value: string): void
  /**
   * They must differ from one another, as the text of a row is also its key.
   */
  options: readonly string[]
  label: string
  /** The field's id, where a label beside it refers to that. */
  id?: string
  placeholder?: string
  maxLength?: number
  disabled?: boolean
}

/** The options that contain the typed text. A text that is no option comes last, to be taken as it is. */
function offersFor(options: readonly string[], typed: string) {
  const text = typed.trim()
  const wanted = text.toLowerCase()
  // Every text contains the empty one, so an empty field offers all options.
  const found = options.filter((option) => option.toLowerCase().includes(wanted))
  const rows = found.map((option) => ({ option, text: option }))
  // Upper and lower case count as the same: with "Berlin" among the options, typing "berlin" adds
  // no row of its own.
  const isOption = options.some((option) => option.toLowerCase() === wanted)
  return isOption || text === '' ? rows : [...rows, { option: text, text: `Use “${text}”` }]
}

export function Combobox(props: ComboboxProps) {
  const { value, onChange, options, label, placeholder, maxLength, disabled } = props
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  /** Takes the focus when the field gives it up, so that the keyboard goes on from here and not from the top. */
  const exit = useRef<HTMLSpanElement>(null)
  // Whether the field had the focus before the current press. The press that brings the focus
  // already opens the list by `onFocus`, and its click would close it again at once.
  const hadFocus = useRef(false)
  const [isOpen, setOpen] = useState(false)
  /** Only a text that somebody is typing narrows the list. Beside a chosen one, all others are offered. */
  const [isTyping, setTyping] = useState(false)
  // The index of the highlighted row in `rows`, or -1 for none.
  const [active, setActive] = useState(-1)
  const rows = offersFor(options, isTyping ? value : '')
  // With no rows the list counts as closed for the eye, the keyboard and screen readers, even
  // while `isOpen` is true.
  const isShown = isOpen && rows.length > 0

  function open(): void {
    setOpen(true)
    setTyping(false)
  }
  // Leaves the text as it is. The highlight goes too, so that the next opening starts without one.
  function close(): void {
    setOpen(false)
    setActive(-1)
  }
  // Takes the option itself, not the text of its row, which may read `Use “…”`.
  function choose(option: string): void {
    onChange(option)
    setTyping(false)
    close()
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Any key but these two gives undefined and falls through to the check for Enter.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      // Otherwise the arrow would also move the text cursor within the field.
      event.preventDefault()
      setOpen(true)
      const first = step > 0 ? 0 : rows.length - 1
      // Goes round at both ends: with 4 rows, down from row 3 gives (3 + 1 + 4) % 4 = 0, and up
      // from row 0 gives (0 - 1 + 4) % 4 = 3. Without a highlight, down starts at the first row
      // and up at the last.
      setActive(isShown && active >= 0 ? (active + step + rows.length) % rows.length : first)
    } else if (event.key === 'Enter' && isShown) {
      // Keeps Enter from submitting a form around the field while the list is shown.
      event.preventDefault()
      // With no highlight this is `rows[-1]`, thus undefined. Then the typed text stands, and
      // moving the focus to `exit` closes the list through the field's `onBlur`.
      const chosen = rows[active]
      if (chosen) choose(chosen.option)
      else exit.current!.focus()
    }
  }

  return (
    <Popover.Root open={isShown} onOpenChange={(next) => !next && close()}>
      <div className="relative">
        <Popover.Anchor asChild>
          <input
            ref={input}
            type="text"
            role="combobox"
            autoComplete="off"
            id={props.id}
            aria-label={props.id ? undefined : label}
            aria-expanded={isShown}
            aria-controls={isShown ? listId : undefined}
            aria-autocomplete="list"
            aria-activedescendant={isShown && active >= 0 ? `${listId}-${active}` : undefined}
            value={value}
            placeholder={placeholder}
            maxLength={maxLength}
            disabled={disabled}
            onChange={(event) => {
              onChange(event.target.value)
              setOpen(true)
              setTyping(true)
              // The rows change with the text, so the old index could point to a different option.
              setActive(-1)
            }}
            onPointerDown={() => {
              // The pointer goes down before the focus moves, so this still sees the state from
              // before the press.
              hadFocus.current = document.activeElement === input.current
            }}
            onClick={() => hadFocus.current && (isOpen ? close() : open())}
            onFocus={open}
            onBlur={close}
            onKeyDown={onKeyDown}
            className={`h-9 pr-9 ${inputLook}`}
          />
        </Popover.Anchor>
        <span
          ref={exit}
          tabIndex={-1}
          className="pointer-events-none absolute top-2.5 right-3 text-ink-soft outline-none"
        >
          <ChevronDown className={`size-4 transition-transform ${isShown ? 'rotate-180' : ''}`} aria-hidden />
        </span>
      </div>
      <Popover.Portal>
        <Popover.Content
          id={listId}
          role="listbox"
          aria-label={label}
          align="start"
          sideOffset={4}
          collisionPadding={8}
          onOpenAutoFocus={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => event.preventDefault()}
          onEscapeKeyDown={() => exit.current!.focus()}
          onInteractOutside={(event) => event.target === input.current && event.preventDefault()}
          // A press must not take the focus from the field.
          onMouseDown={(event) => event.preventDefault()}
          className="z-60 max-h-56 min-w-(--radix-popover-trigger-width) max-w-80 animate-appear overflow-y-auto rounded-card border border-line bg-card p-1 shadow-xl shadow-ink-strong/10 [--appear-duration:120ms]"
        >
          {rows.map(({ option, text }, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the field listens to the keyboard.
            <div
              key={text}
              id={`${listId}-${index}`}
              role="option"
              tabIndex={-1}
              aria-selected={text === value}
              ref={(element) => {
                // This function is a new one at each drawing, so React calls it again whenever the
                // highlight moves. `nearest` scrolls only if the row is not fully in view.
                if (index === active) element?.scrollIntoView({ block: 'nearest' })
              }}
              onClick={() => choose(option)}
              onPointerMove={() => setActive(index)}
              className={`flex h-8.5 cursor-pointer items-center gap-2 rounded-[12px] px-2.5 ${
                index === active ? 'bg-accent-soft/60' : ''
              }`}
            >
              <span className="min-w-0 flex-1 truncate">{text}</span>
              {text === value && <Check className="size-4 shrink-0 text-accent-strong" aria-hidden />}
            </div>
          ))}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  )
}
