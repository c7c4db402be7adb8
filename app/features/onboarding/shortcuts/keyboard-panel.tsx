/*
 * Draws the corner of the keyboard where the shortcut's key lies, with a status line beneath it.
 * `rowsAround` picks the corner, `parseHotkeyToKeyIds` tells which keys to mark, and `lookOf`
 * turns the test and key state from the props into a look for each `DrawnKey`.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useInSight } from '../frame/in-sight'
import { DrawnKey } from './drawn-key'
import { type Key, parseHotkeyToKeyIds, printedLabel, rowsAround } from './keyboard'

/**
 * How long the key is drawn as pressed once the test has succeeded, even if the real key is let go
 * sooner.
 */
const PRESS_MS = 500

interface ShortcutsKeyboardPanelProps {
  hotkey: string
  isTested: boolean
  /** Whether the shortcut's key is down right now. */
  isKeyDown: boolean
  /** What to do with the key. */
  children: ReactNode
}

/** Shows which key to press, and answers when it is. */
export function ShortcutsKeyboardPanel(props: ShortcutsKeyboardPanelProps) {
  const { hotkey, isTested, isKeyDown, children } = props
  // Starting from `isTested` lets a panel that mounts with a tested shortcut draw the key as
  // pressed from the first frame, until the timer settles it.
  const [isCelebrating, setCelebrating] = useState(isTested)
  useEffect(() => {
    if (!isTested) return
    setCelebrating(true)
    const timer = setTimeout(() => setCelebrating(false), PRESS_MS)
    return () => clearTimeout(timer)
  }, [isTested])

  const marked = parseHotkeyToKeyIds(hotkey)
  // The order matters: being pressed outranks being confirmed. If the key is released 200 ms after
  // the test succeeds, it stays 'pressed' for about 300 ms more and then turns 'confirmed'.
  function lookOf({ id }: Key) {
    if (!marked.has(id)) return 'idle'
    if (isKeyDown || isCelebrating) return 'pressed'
    return isTested ? 'confirmed' : 'marked'
  }

  // The id of its first key identifies a row: 'shift' and 'fn' on the left, '.' and 'option' on
  // the right.
  return (
    <div className="max-w-[640px]">
      <div className="flex flex-col gap-2.5 rounded-panel border border-line bg-line/50 p-4 pb-5">
        {rowsAround(hotkey).map((row) => (
          <div key={row[0]!.id} className="flex gap-2.5">
            {row.map((each) => (
              <DrawnKey
                key={each.id}
                label={printedLabel(each)}
                weight={each.weight}
                look={lookOf(each)}
                place={each.isLetter ? 'center' : each.id === 'fn' ? 'top-right' : 'bottom-left'}
                standIn={each.id === 'fn' ? window.WEMBRIX_FN_KEY : undefined}
                className="h-20 short:h-14"
              />
            ))}
          </div>
        ))}
      </div>
      <p
        ref={useInSight(isTested)}
        role="status"
        className="scroll-mb-4 mt-4 short:mt-2 text-lead text-ink-soft"
      >
        {isTested ? (
          <span className="font-medium text-accent-strong">✓ Key detected. You're good to go.</span>
        ) : (
          children
        )}
      </p>
    </div>
  )
}
