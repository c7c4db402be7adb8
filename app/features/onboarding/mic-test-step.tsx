/*
 * Asks for a sentence and says whether the chosen microphone hears it. LiveWaveform reports
 * levels, and one that reaches SPEECH_LEVEL marks the present choice as heard; an effect then
 * waits a little before confirming, or reports silence after a longer wait. Each verdict belongs
 * to one choice and one set of plugged devices, so changing either starts the wait over. The
 * result is only shown here and is not passed to a parent.
 */
import { Check, ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { NOTHING_HEARD } from '../../../shared/speech/without-words'
import { Select } from '../../components/ui/select'
import { DEFAULT_DEVICE, toMicrophoneItems } from '../../dictation/microphone/devices'
import { LiveWaveform } from '../../dictation/microphone/live-waveform'
import { usePreferredAudioInput } from '../../dictation/microphone/preferred'
import { useInSight } from './frame/in-sight'
import { StepBadge } from './frame/step-badge'
import { StepHeading } from './frame/step-heading'

/** The meter's level that only a voice reaches. */
const SPEECH_LEVEL = 0.35
/**
 * Counts from the moment a voice is first heard, not from the opening of the step.
 */
const CONFIRM_DELAY_MS = 3000
/** By then people have read what to do, and have said a sentence. */
const SILENT_AFTER_MS = 8000

export function MicTestStep() {
  return (
    <>
      <StepBadge number={2} label="Permissions" />
      <StepHeading
        description={
          <>
            Say a sentence to confirm Wembrix can hear you. A built-in
            <br />
            microphone or wired headset works best.
          </>
        }
      >
        Check your microphone
      </StepHeading>
      <MicrophoneCheck />
    </>
  )
}

function MicrophoneCheck() {
  const { devices, loading, chosen, choose } = usePreferredAudioInput()
  // Joined into a string, the ids compare by value: a new array with the same devices leaves the
  // effect alone, while plugging one in or out restarts it.
  const plugged = devices.map(({ deviceId }) => deviceId).join()
  // What one microphone has heard tells nothing of another.
  const asked = `${chosen} of ${plugged}`
  // Keeps which microphone was heard instead of a plain yes, so a switch needs no reset. "a of
  // a,b" does not match "b of a,b", and going back to a finds it still heard unless b was heard
  // meanwhile.
  const [heard, setHeard] = useState<string | null>(null)
  const hasHeard = heard === asked
  const [answer, setAnswer] = useState<'heard' | 'silent' | null>(null)
  const isConfirmed = answer === 'heard'
  // Once loading has ended without any device, the message shows immediately instead of after
  // eight seconds.
  const isSilent = answer === 'silent' || (!hasHeard && !loading && devices.length === 0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another microphone has as much time again.
  useEffect(() => {
    // Takes away the verdict of the previous run. A voice that comes after the silence message
    // removes that message first, and the confirmation follows three seconds later.
    setAnswer(null)
    const timer = hasHeard
      ? setTimeout(setAnswer, CONFIRM_DELAY_MS, 'heard')
      : setTimeout(setAnswer, SILENT_AFTER_MS, 'silent')
    // Without this, a voice heard after six seconds would still be followed by the silence message
    // at eight, one second before its confirmation.
    return () => clearTimeout(timer)
  }, [hasHeard, asked])

  // The status line is made transparent rather than removed while there is no verdict, so it keeps
  // its place beside the microphone menu.
  return (
    <div className="max-w-[640px]">
      <div className="rounded-panel border border-line bg-card px-12 py-10 short:py-5">
        <LiveWaveform
          deviceId={chosen === DEFAULT_DEVICE ? null : chosen}
          plugged={plugged}
          barColor="#1a2430"
          barWidth={5}
          barGap={8}
          barRadius={2}
          sensitivity={1.5}
          height={64}
          onLevel={(level) => level >= SPEECH_LEVEL && setHeard(asked)}
        />
      </div>
      <div className="mt-4 short:mt-2 flex items-center justify-between gap-4">
        <p
          ref={useInSight(isConfirmed || isSilent)}
          role="status"
          className={`flex scroll-mb-4 items-center gap-2 font-medium transition-opacity duration-200 ${isSilent ? 'text-danger' : 'text-accent-strong'} ${isConfirmed || isSilent ? '' : 'opacity-0'}`}
        >
          {isSilent && NOTHING_HEARD}
          {isConfirmed && (
            <>
              <span className="grid size-5 place-items-center rounded-full bg-accent-soft">
                <Check className="size-3" strokeWidth={3.5} aria-hidden />
              </span>
              Wembrix can hear you
            </>
          )}
        </p>
        <Select
          label="Change microphone"
          value={chosen}
          items={toMicrophoneItems(devices)}
          onChange={choose}
          className="flex h-9 items-center gap-1.5 rounded-control px-3 text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink"
          trigger={() => (
            <>
              Change microphone
              <ChevronDown className="size-4" aria-hidden />
            </>
          )}
        />
      </div>
    </div>
  )
}
