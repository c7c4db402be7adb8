import { ArrowLeft } from 'lucide-react'
import type { MouseEvent } from 'react'
import { Button } from '../../../components/ui/button'

/** Where all content of onboarding stands in a wide window. */
export const COLUMN = 'mx-auto w-full max-w-[1240px] px-16 max-lg:px-8'

interface FooterProps {
  continueLabel: string
  /** Whether the user has done what the step asks for. */
  isReady: boolean
  /** Whether something is being saved. */
  isBusy: boolean
  onContinue(): void
  /** Goes one step back; there is no way back from the first one. */
  onBack?(): void
}

/** For a button that rests while something is saved, but keeps the keyboard: a disabled one would lose it. */
export const RESTING = 'aria-disabled:pointer-events-none aria-disabled:opacity-60'

/** A double click acts once: its second half would leave a step that nobody has seen yet. */
const once = (act: () => void) => (event: MouseEvent) => event.detail !== 2 && act()

export function Footer({ continueLabel, isReady, isBusy, onContinue, onBack }: FooterProps) {
  return (
    <footer className="shrink-0 border-t border-line bg-paper">
      <div className={`flex items-center justify-between py-4 short:py-2 ${COLUMN}`}>
        {onBack ? (
          <Button look="ghost" className={`-ml-4 ${RESTING}`} aria-disabled={isBusy} onClick={once(onBack)}>
            <ArrowLeft className="size-4" aria-hidden />
            Back
          </Button>
        ) : (
          <span />
        )}
        <Button
          size="large"
          className={`min-w-52 ${RESTING}`}
          disabled={!isReady}
          aria-disabled={isBusy}
          onClick={once(onContinue)}
        >
          {isBusy ? 'Saving…' : continueLabel}
        </Button>
      </div>
    </footer>
  )
}
