import { Popover } from 'radix-ui'
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { inputLook } from './field'

interface ComboboxProps {
  /** Free text: the list only offers. */
  value: string
  onChange(value: string): void
  options: readonly string[]
  label: string
  /** Where a label stands beside it that names it. */
  id?: string
  placeholder?: string
  maxLength?: number
  disabled?: boolean
}

const matching = (options: readonly string[], typed: string): readonly string[] => {
  const wanted = typed.trim().toLowerCase()
  const found = options.filter((option) => option.toLowerCase().includes(wanted))
  // What was chosen is no search: all other choices are offered beside it.
  return found.length === 1 && found[0]!.toLowerCase() === wanted ? options : found
}

export function Combobox(props: ComboboxProps) {
  const { value, onChange, options, label, placeholder, maxLength, disabled } = props
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  const [isOpen, setOpen] = useState(false)
  const [active, setActive] = useState(-1)
  const offered = matching(options, value)
  const isShown = isOpen && offered.length > 0

  function close(): void {
    setOpen(false)
    setActive(-1)
  }
  function choose(option: string): void {
    onChange(option)
    close()
  }

  function onKeyDown(event: KeyboardEvent): void {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      setOpen(true)
      setActive(isShown ? (active + step + offered.length) % offered.length : 0)
    } else if (event.key === 'Enter' && isShown && offered[active] !== undefined) {
      event.preventDefault()
      choose(offered[active])
    } else if (event.key === 'Tab') close()
  }

  return (
    <Popover.Root open={isShown} onOpenChange={(open) => !open && close()}>
      <Popover.Anchor asChild>
        <input
          ref={input}
          type="text"
          role="combobox"
          autoComplete="off"
          id={props.id}
          aria-label={props.id ? undefined : label}
          aria-expanded={isShown}
          aria-controls={listId}
          aria-autocomplete="list"
          aria-activedescendant={isShown && active >= 0 ? `${listId}-${active}` : undefined}
          value={value}
          placeholder={placeholder}
          maxLength={maxLength}
          disabled={disabled}
          onChange={(event) => {
            onChange(event.target.value)
            setOpen(true)
            setActive(-1)
          }}
          onClick={() => setOpen(true)}
          onKeyDown={onKeyDown}
          className={`h-9 ${inputLook}`}
        />
      </Popover.Anchor>
      {/* Not in a portal: a dialog around it lets only its own content scroll. */}
      <Popover.Content
        id={listId}
        role="listbox"
        aria-label={label}
        align="start"
        sideOffset={4}
        onOpenAutoFocus={(event) => event.preventDefault()}
        onCloseAutoFocus={(event) => event.preventDefault()}
        onInteractOutside={(event) => {
          if (event.target === input.current) event.preventDefault()
        }}
        className="z-60 max-h-52 w-(--radix-popover-trigger-width) animate-appear overflow-y-auto rounded-card border border-line bg-card p-1.5 shadow-xl shadow-ink-strong/10 [--appear-duration:120ms]"
      >
        {offered.map((option, index) => (
          <div
            key={option}
            id={`${listId}-${index}`}
            role="option"
            tabIndex={-1}
            aria-selected={option === value}
            ref={(element) => {
              if (index === active) element?.scrollIntoView({ block: 'nearest' })
            }}
            // Before the input loses the focus.
            onPointerDown={(event) => {
              event.preventDefault()
              choose(option)
            }}
            onPointerMove={() => setActive(index)}
            className={`flex min-h-8 cursor-pointer items-center rounded-small px-2.5 py-1.5 ${
              index === active ? 'bg-accent-soft/60' : ''
            } ${option === value ? 'font-medium' : ''}`}
          >
            {option}
          </div>
        ))}
      </Popover.Content>
    </Popover.Root>
  )
}
