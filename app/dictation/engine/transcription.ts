/*
 * Joins the engine that runs in the core with the transcription mode that the screen shows. The
 * mode is read on mounting, again before a take, and whenever a change is announced. Starting a
 * take checks the microphone, refreshes the mode, pins it and only then calls the engine, so that
 * the pinned mode is in place when the state turns live.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { TranscriptionMode } from '../../../main/ipc/schemas'
import { isTranscriptionMode, LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT } from '../transcription-mode'
import {
  isLive,
  type TranscriptionEngine,
  type TranscriptionStartOptions,
  useMainTranscription,
} from './main-transcription'
import { useMacosSpeechTranscription, useSonioxTranscription } from './warm-up'

/** Resolves when the microphone may be used. */
async function ensureMicrophonePermission(): Promise<void> {
  const { app } = window.conveyor
  const { microphone } = (await app.getPermissions()) ?? {}
  // An answer that does not mention the microphone counts as permission.
  if (!microphone || microphone.status === 'granted') return
  if (microphone.canRequest) {
    const answered = await app.requestPermission('microphone')
    if (answered?.microphone?.status === 'granted') return
  }
  throw Object.assign(new Error('Microphone permission was denied.'), { name: 'NotAllowedError' })
}

async function readMode(): Promise<TranscriptionMode | null> {
  const status = await window.conveyor.localTranscription.getStatus()
  return isTranscriptionMode(status?.mode) ? status.mode : null
}

/** The engine, with the mode in which its take began: a change of mode during a take shows only after it. */
export function useTranscription({
  userUid,
}: {
  userUid: string | null
}): TranscriptionEngine & { transcriptionMode: TranscriptionMode } {
  const [mode, setMode] = useState<TranscriptionMode>('macos-speech')
  // Holds the same mode as the state, but can be read at once: start needs the mode it has just
  // fetched, before a render brings it.
  const current = useRef(mode)
  const [pinned, setPinned] = useState<TranscriptionMode | null>(null)

  const follow = useCallback((next: TranscriptionMode | null) => {
    // An unknown mode leaves the last known one in place.
    if (!next) return
    current.current = next
    setMode(next)
  }, [])

  useEffect(() => {
    const read = () => void readMode().then(follow, () => {})
    const onChanged = (event: Event) => {
      // The detail may be null or hold something that is no mode; then the core is asked instead.
      const { mode: announced } = (event as CustomEvent<{ mode?: unknown } | null>).detail ?? {}
      if (isTranscriptionMode(announced)) follow(announced)
      else read()
    }
    read()
    window.addEventListener(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, onChanged)
    return () => window.removeEventListener(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, onChanged)
  }, [follow])

  useSonioxTranscription()
  useMacosSpeechTranscription()
  const engine = useMainTranscription({ userUid })
  const { start: startEngine } = engine

  const start = useCallback(
    async (options?: TranscriptionStartOptions) => {
      try {
        await ensureMicrophonePermission()
        follow(await readMode())
      } catch {
        // The take starts all the same, and the engine itself says what is wrong.
      }
      setPinned(current.current)
      await startEngine(options)
    },
    [startEngine, follow],
  )
  // The pin is not cleared after a take. It merely stops counting once the status is no longer
  // live, and the followed mode shows again.
  return { ...engine, start, transcriptionMode: (isLive(engine) && pinned) || mode }
}
