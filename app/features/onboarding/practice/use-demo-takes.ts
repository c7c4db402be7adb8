import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { sanitizeTranscriptText } from '../../../../shared/speech/transcript-text'
import { explainNoWords } from '../../../../shared/speech/without-words'
import { TIMEOUT_ERROR_MESSAGE } from '../../../api/errors'
import { useAuth } from '../../../api/session/auth'
import { useToneList } from '../../../api/tones/hooks'
import { showErrorToast } from '../../../components/ui/toasts'
import { useTranscription } from '../../../dictation/engine/transcription'
import { transcriptionModeToSttSource } from '../../../dictation/transcription-mode'
import { useWidgetCommands } from '../../../dictation/widget-commands'
import { useIsWindowVisible } from '../../../dictation/window-visibility'
import { resolveLearnPhaseToneId, type ToneOption, toLearnTones } from '../learn/phases'
import type { SelectedText } from '../learn/polish-document'
import type { LearnPhase } from '../places'
import { explainFailure } from './failure'
import { switchToPro } from './pro-mode'
import { type DemoJob, processDemoTake, toDemoJob, toPolishJob } from './processing'
import { createTakeControl } from './take-control'

/** Runs the takes of a lesson. They are real, but their words stay in it. `phase` is null while no lesson is shown. */
export function useDemoTakes(phase: LearnPhase | null, userUid: string | null) {
  const { apiFetch } = useAuth()
  const cache = useQueryClient()
  const engine = useTranscription({ userUid })
  const { data: ownTones } = useToneList()
  const tones = useMemo(() => toLearnTones(ownTones), [ownTones])
  const toneId = phase && resolveLearnPhaseToneId(phase, tones)

  const [outputs, setOutputs] = useState<Partial<Record<LearnPhase, string>>>({})
  /** The phase in which a new take has begun, which hides the phase's last output. */
  const [begun, setBegun] = useState<LearnPhase | null>(null)
  const [processing, setProcessing] = useState<LearnPhase | null>(null)
  const [transcript, setTranscript] = useState('')
  const selected = useRef<SelectedText>({ before: '', text: '', after: '' })
  const isCancelled = useRef(false)

  const begin = useEffectEvent(async () => {
    setBegun(phase)
    setTranscript('')
    isCancelled.current = false
    await engine.reset()
    await switchToPro().catch(() => {})
    await engine.start()
  })

  /**
   * Has the backend work on a take's words, and shows the result. If that fails, it shows the words as they were
   * spoken.
   */
  async function process(where: LearnPhase, job: DemoJob): Promise<void> {
    const { before, after } = selected.current
    const sttSource = transcriptionModeToSttSource(engine.transcriptionMode)
    const uid = `local-${crypto.randomUUID()}`
    const output = await cache
      .fetchQuery({
        queryKey: ['onboarding-transcript', job.text, job.toneId, job.appName, job.instructions],
        queryFn: () => processDemoTake(apiFetch, job, sttSource, uid),
        staleTime: Number.POSITIVE_INFINITY,
      })
      .catch(() => job.text)
    setOutputs((known) => ({ ...known, [where]: where === 'polish' ? before + output + after : output }))
    setBegun(null)
  }
  const toneOf = (id: string | null) => tones.find((tone) => tone.id === id)

  const end = useEffectEvent(async () => {
    if (!phase) return
    setProcessing(phase)
    try {
      const { text, incomplete, audio } = await engine.stop()
      if (isCancelled.current) return
      const spoken = sanitizeTranscriptText(text)
      setTranscript(spoken)
      if (spoken) await process(phase, toDemoJob(phase, spoken, selected.current.text, toneOf(toneId)!))
      // An error is explained below.
      else if (!engine.getError()) showErrorToast(incomplete ? TIMEOUT_ERROR_MESSAGE : explainNoWords(audio))
    } finally {
      setProcessing(null)
    }
  })

  /** Rewrites the selected text in the style that was picked beside it, without a spoken word. */
  async function polish(tone: ToneOption | undefined): Promise<void> {
    if (!tone || !selected.current.text || processing) return
    setProcessing('polish')
    await process('polish', toPolishJob(selected.current.text, tone))
    setProcessing(null)
  }

  const [control] = useState(() =>
    createTakeControl({
      begin: () => begin(),
      end: () => end(),
      async cancel() {
        setBegun(null)
        isCancelled.current = true
        await engine.cancel()
      },
      getStatus: engine.getStatus,
    }),
  )
  // No take is made while the window is closed: nobody would see its words, or where they went.
  const isPractising = useIsWindowVisible() && phase !== null
  useWidgetCommands((command) => {
    const { action, source, toneId: picked } = command
    const isPolish = phase === 'polish' && action === 'set-tone' && source === 'native_widget'
    void (isPolish ? polish(toneOf(String(picked))) : control.react(command))
  }, isPractising)

  useEffect(() => {
    if (!isPractising) return
    return () => void control.drop().catch(() => {})
  }, [isPractising, control])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another phase begins with nothing said.
  useEffect(() => {
    setBegun(null)
    setTranscript('')
    // A take that has ended already still brings its text to the phase in which it was spoken.
    if (engine.getStatus() !== 'stopping') void control.drop().catch(() => {})
    void engine.reset()
  }, [phase, engine.reset])

  useEffect(() => {
    if (isPractising && engine.error) showErrorToast(explainFailure(engine.error))
  }, [isPractising, engine.error])

  const { status, audioLevel, audioSamples } = engine
  const isListening = status === 'starting' || status === 'recording'
  return {
    isListening,
    isProcessing: phase !== null && processing === phase,
    output: (phase && !isListening && begun !== phase && outputs[phase]) || '',
    hasTranscript: transcript !== '',
    audioLevel,
    audioSamples,
    tones,
    toneId,
    onSelected(text: SelectedText): void {
      selected.current = text
    },
  }
}
