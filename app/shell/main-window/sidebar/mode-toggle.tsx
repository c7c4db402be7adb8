import { Zap } from 'lucide-react'
import { useState } from 'react'

interface ModeToggleProps {
  isBasic: boolean
  isReady: boolean
  isDisabled: boolean
  onToggle(): void
}

export function ModeToggle({ isBasic, isReady, isDisabled, onToggle }: ModeToggleProps) {
  const [shakes, setShakes] = useState(0)
  const look = !isReady
    ? 'bg-line text-line'
    : isBasic
      ? 'bg-accent text-ink-strong hover:brightness-95'
      : 'bg-ink-strong text-pro hover:bg-ink'
  return (
    <button
      type="button"
      aria-label={isBasic ? 'Switch to Pro mode' : 'Switch to Basic mode'}
      disabled={isDisabled}
      onClick={() => {
        setShakes((count) => count + 1)
        onToggle()
      }}
      className={`pointer-events-auto grid size-7 place-items-center rounded-full transition ${look} ${isReady ? 'disabled:opacity-40' : ''}`}
    >
      {/* A new glyph each time, so that it starts over. */}
      <Zap
        key={shakes}
        className={`size-3.5 fill-current ${shakes > 0 ? 'animate-wobble' : ''}`}
        aria-hidden
      />
    </button>
  )
}
