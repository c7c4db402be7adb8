import { Zap } from 'lucide-react'
import { useState } from 'react'
import { PRO_NEEDS_CREDITS_MESSAGE } from '../../../../shared/account/access'
import { Tooltip } from '../../../components/ui/tooltip'

interface ModeToggleProps {
  isBasic: boolean
  isReady: boolean
  /** Whether Pro can't be switched on, because there are no credits for it. */
  isLocked: boolean
  onToggle(): void
}

export function ModeToggle({ isBasic, isReady, isLocked, onToggle }: ModeToggleProps) {
  const [shakes, setShakes] = useState(0)
  const look = !isReady
    ? 'bg-line text-line'
    : isBasic
      ? 'bg-accent text-ink-strong hover:brightness-95'
      : 'bg-ink-strong text-pro hover:bg-ink'
  return (
    // A locked switch can still be reached, so that whoever tries it is told why it stays off.
    <Tooltip text={isReady && isLocked && PRO_NEEDS_CREDITS_MESSAGE} delay={200}>
      <button
        type="button"
        aria-label={isBasic ? 'Switch to Pro mode' : 'Switch to Basic mode'}
        aria-disabled={isLocked}
        disabled={!isReady}
        onClick={() => {
          if (isLocked) return
          setShakes((count) => count + 1)
          onToggle()
        }}
        className={`pointer-events-auto grid size-7 place-items-center rounded-full transition ${look} aria-disabled:opacity-40`}
      >
        {/* The icon is a new element each time, so that its animation starts over. */}
        <Zap
          key={shakes}
          className={`size-3.5 fill-current ${shakes > 0 ? 'animate-wobble' : ''}`}
          aria-hidden
        />
      </button>
    </Tooltip>
  )
}
