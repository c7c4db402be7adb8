/*
 * Draws one lesson of the learn step: a heading, an instruction with a sentence to try, and a mock
 * program window where the result of a take appears. The phase picks the wording from
 * LEARN_PHASE_CONFIG and the look of the window from `windows`, while the course of a take comes
 * in as isListening, isProcessing and output. Email and slack show the output in Result; polish
 * hands it to PolishDocument, which reports the selected text back through onSelected. LearnStep
 * keeps no state of its own, so a lesson follows from its props.
 */
import type { ReactNode } from 'react'
import type { UserHotkeys } from '../../../../shared/hotkeys/vocabulary'
import { KeyCap } from '../../../components/ui/key-cap'
import { BothGestures, handsFreeOf, holdKeyOf } from '../../../dictation/shortcuts/recording-hint'
import { useInSight } from '../frame/in-sight'
import { StepHeading } from '../frame/step-heading'
import type { LearnPhase } from '../places'
import { AppWindow, WindowRow } from './app-window'
import { DotsLoader } from './dots-loader'
import { ChatLogo, MailLogo, NotesLogo, SelectionTriggerPicture } from './logos'
import { LEARN_PHASE_CONFIG } from './phases'
import { PolishDocument, type SelectedText } from './polish-document'
import { WrittenText } from './written-text'

/**
 * Keyed by the names of the phases, because `windows[phase]` is spread whole into AppWindow. A new
 * phase needs an entry here as well as in LEARN_PHASE_CONFIG.
 */
const windows = {
  email: { Logo: MailLogo, logoClass: 'text-[#D93025]', label: 'Email', barClass: 'bg-[#F1F3F4]' },
  slack: { Logo: ChatLogo, logoClass: 'text-[#49154D]', label: 'Slack', barClass: 'bg-[#49154D] text-white' },
  polish: { Logo: NotesLogo, logoClass: 'text-black', label: 'Notion', barClass: 'bg-paper' },
}

interface LearnStepProps {
  phase: LearnPhase
  hotkeys: UserHotkeys
  /** Whether the microphone is open for a take. */
  isListening: boolean
  isProcessing: boolean
  output: string
  /** Called when text in the document has been selected. */
  onSelected(selected: SelectedText): void
}

export function LearnStep(props: LearnStepProps) {
  const { phase, hotkeys, isListening, isProcessing, output, onSelected } = props
  // Covers both halves of a take. In email and slack an earlier output stays readable while the
  // next take is spoken, since only isProcessing hides it; without an earlier output the dots show
  // in both halves.
  const isBusy = isListening || isProcessing
  const { heading, sampleSpeech, toneLabel } = LEARN_PHASE_CONFIG[phase]
  const holdKey = holdKeyOf(hotkeys)
  const handsFree = handsFreeOf(hotkeys)
  // Reaches the loader only while the microphone is open. During processing `isListening &&
  // stopHint` is false, so the dots stand without a hint.
  const stopHint = (
    <>
      Release <strong>{holdKey}</strong> or {handsFree.gesture} <strong>{handsFree.key}</strong> to stop.
    </>
  )

  // The output is also the key of WrittenText, so a different text mounts it anew and every word
  // appears again from the first. Without the key, words would be matched by their place and those
  // already there would not replay their animation.
  return (
    <>
      <StepHeading>{heading}</StepHeading>
      <div className="max-w-[800px]">
        <p className="text-lead font-bold text-ink-strong italic [&_kbd]:not-italic">
          {phase === 'polish' ? (
            <>
              With the text selected, hold <KeyCap>{holdKey}</KeyCap> or click <SelectionTriggerPicture />{' '}
              next to it and say what you want changed, like:
            </>
          ) : (
            <>
              <BothGestures hotkeys={hotkeys} /> to dictate, then try saying this:
            </>
          )}
        </p>
        <p className="mt-3 short:mt-2 border-l-3 border-accent pl-4 text-lead text-ink italic">
          "{sampleSpeech}"
        </p>
      </div>
      <div className="max-w-[640px]">
        <AppWindow {...windows[phase]} toneLabel={toneLabel}>
          {phase === 'email' && (
            <>
              <WindowRow label="To">
                <span className="rounded-pill border border-line-strong px-2.5 py-0.5">sara@example.com</span>
                <span className="ml-auto text-caption text-ink-soft">Cc Bcc</span>
              </WindowRow>
              <WindowRow label="Subject:">Presentation review</WindowRow>
            </>
          )}
          {phase === 'slack' && <WindowRow label="To">#design-team</WindowRow>}
          {phase === 'polish' ? (
            <PolishDocument output={output} isBusy={isBusy} onSelected={onSelected} />
          ) : (
            <Result answer={output || isBusy}>
              {output && !isProcessing ? (
                <WrittenText key={output} text={output} />
              ) : (
                isBusy && <DotsLoader hint={isListening && stopHint} />
              )}
            </Result>
          )}
        </AppWindow>
      </div>
    </>
  )
}

/** Where the text of a lesson appears, with room for a signed mail. */
const Result = ({ answer, children }: { answer: unknown; children: ReactNode }) => (
  <div
    ref={useInSight(answer)}
    aria-live="polite"
    className="max-h-60 min-h-36 scroll-mb-4 overflow-y-auto px-5 py-4 short:min-h-24 short:py-2.5"
  >
    {children}
  </div>
)
