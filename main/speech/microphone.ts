import type { RuntimeClock, TimerHandle } from '../../shared/clock'
import { pcmBufferToInt16 } from '../../shared/speech/samples'
import type { NativeCapture } from './capture/native-capture'

/** In this time after the press of the key its take begins; otherwise the press was only a tap. */
const PREPARED_MS = 800
const NO_DEVICE = 'No microphone device was found.'

/** Whoever the microphone is open for. */
export interface Listener {
  hear(samples: Int16Array): void
  /** The microphone is gone. */
  onFailure(message: string): void
}

export interface MicrophoneDeps {
  capture: Pick<NativeCapture, 'start' | 'stop' | 'onChunk' | 'onInterrupted'>
  clock: RuntimeClock
}

export type Microphone = ReturnType<typeof createMicrophone>

/** The one microphone. It hears for one take at a time, and stays open where the next one follows at once. */
export function createMicrophone({ capture, clock }: MicrophoneDeps) {
  let listener: Listener | null = null
  let device: string | null = null
  let opened = Promise.resolve()
  /** What is said between the press of the key and the beginning of its take. */
  let kept: Int16Array[] = []
  let unused: TimerHandle | undefined
  const keeper: Listener = { hear: (samples) => void kept.push(samples), onFailure() {} }

  capture.onChunk((chunk) => listener?.hear(pcmBufferToInt16(chunk)))
  capture.onInterrupted(({ code }) => {
    const lost = listener
    listener = null
    lost?.onFailure(
      code === 'no-input-device'
        ? NO_DEVICE
        : `The microphone stopped during recording (${code || 'unknown'}).`,
    )
  })

  function close(whose: Listener): void {
    // It may be the next take's by now.
    if (listener !== whose) return
    listener = null
    void capture.stop()
  }

  return {
    /** Resolves when sound comes in; rejects with a text for the user. */
    open(next: Listener, deviceLabel: string | null): Promise<void> {
      clock.clearTimeout(unused)
      const isOpen = listener !== null && device === deviceLabel
      const before = listener === keeper && isOpen ? kept : []
      kept = []
      listener = next
      device = deviceLabel
      if (!isOpen) {
        opened = capture.start({ deviceLabel }).catch((error) => {
          throw new Error(describeCaptureError(error))
        })
      }
      for (const samples of before) next.hear(samples)
      return opened
    },

    close,

    /**
     * The key is down again before the last take's microphone was closed: a take may have begun with that. With each
     * further press it may have begun anew.
     */
    keepForNext(last: Listener): void {
      if (listener !== last && listener !== keeper) return
      clock.clearTimeout(unused)
      kept = []
      listener = keeper
      unused = clock.setTimeout(() => {
        close(keeper)
        kept = []
      }, PREPARED_MS)
    },
  }
}

function describeCaptureError(error: unknown): string {
  const { code, message } = Object(error) as { code?: unknown; message?: unknown }
  if (code === 'permission-denied') return 'Microphone permission was denied.'
  if (code === 'no-input-device') return NO_DEVICE
  return typeof message === 'string' && message ? message : 'Failed to start recording.'
}
