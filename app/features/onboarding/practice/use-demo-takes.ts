import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { sanitizeTranscriptText } from '../../../../shared/speech/transcript-text'
import { useAuth } from '../../../api/session/auth'
import { useToneList } from '../../../api/tones/hooks'
import { showErrorToast } from '../../../components/ui/toasts'
import { useTranscription } from '../../../dictation/engine/transcription'
import { transcriptionModeToSttSource } from '../../../dictation/transcription-mode'
import { resolveLearnPhaseToneId, toLearnTones } from '../learn/phases'
import type { LearnPhase } from '../places'
import { switchToPro } from './pro-mode'
import { processDemoTake, toDemoJob } from './processing'
import { createTakeControl } from './take-control'
import { useWidgetCommands } from './use-widget-commands'

/** Real takes whose words stay in the lesson. There is no phase while none is shown. */
export function useDemoTakes(phase: LearnPhase | null, userUid: string | null) {
  const { apiFetch } = useAuth()
  const cache = useQueryClient()
  const engine = useTranscription({ userUid })
  const { data: ownTones } = useToneList()
  const tones = useMemo(() => toLearnTones(ownTones), [ownTones])
  const toneId = phase && resolveLearnPhaseToneId(phase, tones)

  const [outputs, setOutputs] = useState<Partial<Record<LearnPhase, string>>>({})
  /** Where a new take has taken the place of the last output. */
  const [begun, setBegun] = useState<LearnPhase | null>(null)
  const [processing, setProcessing] = useState<LearnPhase | null>(null)
  const [transcript, setTranscript] = useState('')
  const selectedText = useRef('')

  const begin = useEffectEvent(async () => {
    setBegun(phase)
    setTranscript('')
    await engine.reset()
    await switchToPro().catch(() => {})
    await engine.start()
  })

  const end = useEffectEvent(async () => {
    if (!phase) return
    setProcessing(phase)
    try {
      const spoken = sanitizeTranscriptText(await engine.stop())
      setTranscript(spoken)
      if (!spoken) return
      const tone = tones.find(({ id }) => id === toneId)!
      const job = toDemoJob(phase, spoken, selectedText.current, tone)
      const sttSource = transcriptionModeToSttSource(engine.transcriptionMode)
      const output = await cache
        .fetchQuery({
          queryKey: ['onboarding-transcript', job.text, job.toneId, job.appName, job.instructions],
          queryFn: () => processDemoTake(apiFetch, job, sttSource),
          staleTime: Number.POSITIVE_INFINITY,
        })
        // What was said is better than nothing.
        .catch(() => job.text)
      setOutputs((known) => ({ ...known, [phase]: output }))
      setBegun(null)
    } finally {
      setProcessing(null)
    }
  })

  const [control] = useState(() =>
    createTakeControl({
      begin: () => begin(),
      end: () => end(),
      cancel: engine.cancel,
      getStatus: engine.getStatus,
    }),
  )
  useWidgetCommands(phase !== null, (command) => void control.react(command))

  const isPractising = phase !== null
  useEffect(() => {
    if (!isPractising) return
    return () => void control.leave().catch(() => {})
  }, [isPractising, control])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another phase begins with nothing said.
  useEffect(() => {
    setBegun(null)
    setTranscript('')
    void engine.reset()
  }, [phase, engine.reset])

  useEffect(() => {
    if (isPractising && engine.error) showErrorToast(engine.error)
  }, [isPractising, engine.error])

  const { status, audioLevel, audioSamples } = engine
  return {
    isListening: status === 'starting' || status === 'recording',
    isProcessing: phase !== null && processing === phase,
    output: (phase && begun !== phase && outputs[phase]) || '',
    hasTranscript: transcript !== '',
    audioLevel,
    audioSamples,
    tones,
    toneId,
    onSelected(text: string): void {
      selectedText.current = text
    },
  }
}
