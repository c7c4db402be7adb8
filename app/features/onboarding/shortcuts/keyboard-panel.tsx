import { useEffect, useState } from 'react'
import { printedKey } from '../../../dictation/recording-shortcut'
import { useInSight } from '../frame/in-sight'
import type { ShortcutsPhase } from '../places'
import { DrawnKey } from './drawn-key'
import { describeHotkey, KEY_ROWS, type Key, parseHotkeyToKeyIds, printedLabel } from './keyboard'

const PRESS_MS = 500

interface ShortcutsKeyboardPanelProps {
  phase: ShortcutsPhase
  hotkey: string
  isTested: boolean
  /** Whether the shortcut's key is down right now. */
  isKeyDown: boolean
}

/** Shows which key to press, and answers when it is. */
export function ShortcutsKeyboardPanel(props: ShortcutsKeyboardPanelProps) {
  const { phase, hotkey, isTested, isKeyDown } = props
  const [isCelebrating, setCelebrating] = useState(isTested)
  useEffect(() => {
    if (!isTested) return
    setCelebrating(true)
    const timer = setTimeout(() => setCelebrating(false), PRESS_MS)
    return () => clearTimeout(timer)
  }, [isTested])

  const marked = parseHotkeyToKeyIds(hotkey)
  function lookOf({ id }: Key) {
    if (!marked.has(id)) return 'idle'
    if (isKeyDown || isCelebrating) return 'pressed'
    return isTested ? 'confirmed' : 'marked'
  }

  const key = <strong className="text-ink-strong">{nameOf(hotkey)}</strong>
  return (
    <div className="max-w-[640px]">
      <div className="flex flex-col gap-2.5 rounded-panel border border-line bg-line/50 p-4 pb-5">
        {KEY_ROWS.map((row) => (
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
          <span className="font-medium text-accent-strong">✓ Key detected {'\u00a0'}you're good to go</span>
        ) : phase === 'primary' ? (
          <>Press and hold {key} watch it light up</>
        ) : (
          <>Double-tap the {key} key watch it light up</>
        )}
      </p>
    </div>
  )
}

/** Names a shortcut with the key that stands for Fn, where there is one: nobody could find it otherwise. */
function nameOf(hotkey: string): string {
  const name = describeHotkey(hotkey)
  return name === 'fn' ? printedKey('Fn').replace('Fn', 'fn') : name
}
