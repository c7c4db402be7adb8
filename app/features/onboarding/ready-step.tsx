/*
 * Shows the closing screen of onboarding, with a picture, a hint on how to dictate and one button
 * that calls `onFinish`. On mount it moves the focus to that button and fires the confetti;
 * everything else follows from the props.
 */
import { useEffect, useRef } from 'react'
import { fireConfetti } from '../../components/confetti'
import { MovingPicture } from '../../components/moving-picture'
import { Button } from '../../components/ui/button'
import { TALK_BY_HAND } from '../../dictation/permissions'
import { RESTING } from './frame/footer'

interface ReadyStepProps {
  pictureUrl: string
  /** The key that is held while speaking. */
  holdKey: string
  /** Whether programs other than this one hear that key. */
  isHeardEverywhere: boolean
  continueLabel: string
  isBusy: boolean
  onFinish(): void
}

export function ReadyStep(props: ReadyStepProps) {
  const { pictureUrl, holdKey, isHeardEverywhere, continueLabel, isBusy, onFinish } = props
  const button = useRef<HTMLButtonElement>(null)
  // The empty dependency list ties this to the mount, so later changes of `isBusy` or the label
  // neither steal the focus nor repeat the confetti. Effects run after refs are attached, and the
  // button is rendered in every case, which is what the `!` relies on.
  useEffect(() => {
    button.current!.focus()
    fireConfetti()
  }, [])
  // Made once because both versions of the hint below put the key's name in the middle of their
  // sentence.
  const key = <strong className="text-ink-strong">{holdKey}</strong>
  return (
    <main className="flex h-full flex-col items-center justify-center gap-6 px-16 short:gap-3 text-center">
      <MovingPicture src={pictureUrl} alt="Wembrix" className="pointer-events-none h-64 short:h-48" />
      <h1 className="text-[44px] leading-[1.1] font-semibold tracking-[-0.03em] text-ink-strong">
        You're ready
        <br />
        to talk.
      </h1>
      <p className="max-w-[460px] text-lead text-balance text-ink-soft">
        {isHeardEverywhere ? (
          <>
            Hold {key} anywhere you can type, and speak naturally. Wembrix shapes the text for where you're
            writing.
          </>
        ) : (
          <>
            Until you can hold {key} in every program, {TALK_BY_HAND}
          </>
        )}
      </p>
      <Button
        ref={button}
        size="large"
        className={`min-w-60 ${RESTING}`}
        aria-disabled={isBusy}
        onClick={onFinish}
      >
        {isBusy ? 'Finishing…' : continueLabel}
      </Button>
    </main>
  )
}
