// Takes that the window itself starts. They run on the core's engine, whose state is mirrored here.

import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type {
  DictationStartOptions,
  DictationState,
  DictationStatePatch,
  DictationStopResult,
} from '../../../main/ipc/schemas'
import { int16ToFloat32 } from '../../../shared/speech/samples'
import { saveSonioxRescueRecording } from '../../api/rescue/client'
import { getPreferredAudioInputLabel } from '../microphone/preferred'

export type TranscriptionStartOptions = Pick<
  DictationStartOptions,
  'model' | 'language' | 'includeSystemAudio'
>

export interface TranscriptionEngine
  extends Pick<DictationState, 'status' | 'error' | 'transcriptCombined' | 'audioLevel' | 'audioSamples'> {
  /** The status and the error as they are now, even if the screen does not show them yet. */
  getStatus(): DictationState['status']
  getError(): DictationState['error']
  /** Settles when the take records, or when it has failed. */
  start(options?: TranscriptionStartOptions): Promise<void>
  /** Ends the take and gives its final text and its sound. */
  stop(): Promise<DictationStopResult>
  cancel(): Promise<void>
  reset(): Promise<void>
}

const SILENT = {
  error: null,
  quotaError: null,
  transcriptFinal: '',
  transcriptInterim: '',
  transcriptCombined: '',
  audioLevel: 0,
  audioSamples: [],
} satisfies DictationStatePatch
const IDLE_STATE: DictationState = { status: 'idle', ...SILENT, lastVoiceAt: 0, rescue: null }

export const isLive = ({ status }: Pick<DictationState, 'status'>): boolean =>
  status === 'starting' || status === 'recording' || status === 'stopping'

const engine = () => window.conveyor.dictation

async function keepForLater({ reason, transcriptSnapshot }: NonNullable<DictationState['rescue']>) {
  const { audio } = await engine().getCapturedAudio()
  await saveSonioxRescueRecording({ audio: int16ToFloat32(audio), reason, transcriptSnapshot })
}

export function useMainTranscription({ userUid }: { userUid: string | null }): TranscriptionEngine {
  const [state, setState] = useState(IDLE_STATE)
  /** The latest state, by which the operations go between two renders. */
  const latest = useRef(state)

  const merge = useCallback((patch: DictationStatePatch) => {
    latest.current = { ...latest.current, ...patch }
    setState(latest.current)
  }, [])

  useEffect(() => {
    // A take that an earlier screen left running ends here, and one that this screen has started ends with it.
    const cancel = () =>
      void engine()
        ?.cancel()
        .catch(() => {})
    cancel()
    const unsubscribe = engine()?.onState((patch) => {
      merge(patch)
      if (patch.rescue) void keepForLater(patch.rescue).catch(() => {})
    })
    return () => {
      unsubscribe?.()
      cancel()
    }
  }, [merge])

  const operations = useMemo(
    () => ({
      getStatus: () => latest.current.status,
      getError: () => latest.current.error,
      async start(options?: TranscriptionStartOptions): Promise<void> {
        if (!engine() || isLive(latest.current)) return
        const deviceLabel = await getPreferredAudioInputLabel()
        await engine().start({ ...options, deviceLabel, userUid })
      },
      stop: async (): Promise<DictationStopResult> => engine().stop(),
      cancel: async (): Promise<void> => engine()?.cancel(),
      async reset(): Promise<void> {
        if (!engine()) return
        if (!isLive(latest.current)) merge(SILENT)
        await engine()
          .reset()
          .catch(() => {})
      },
    }),
    [userUid, merge],
  )

  const { status, error, transcriptCombined, audioLevel, audioSamples } = state
  return { status, error, transcriptCombined, audioLevel, audioSamples, ...operations }
}
