/*
 * Adapts the streaming speech service to the `Recognizer` interface for one take. The stream is
 * started at once; sound heard before it is ready is queued, then sent in order, and later sound
 * goes straight through. `finish` waits for that start before it stops the stream, so that the
 * stop doesn't overtake the queue.
 */
import { errorText } from '../../../shared/error-text'
import { int16ToFloat32 } from '../../../shared/speech/samples'
import type { Recognized, Recognizer, RecognizerEvents } from '../recognizer'
import type { MacosSpeechService } from './streaming'

/** Basic: the sound stays on this device. What was said before the speech program came up is told to it then. */
export function recognizeOnDevice(
  speech: Pick<MacosSpeechService, 'startStream' | 'streamAudio' | 'stopStream' | 'cancelStream'>,
  events: RecognizerEvents,
): Recognizer {
  let waiting: Int16Array[] | null = []
  let text = ''
  let error: string | null = null

  const stream = (samples: Int16Array) => void speech.streamAudio(int16ToFloat32(samples)).catch(() => {})
  const ready = speech
    .startStream(
      ({ final, interim, combined }) => {
        text = combined || final
        events.onTranscript({ final, interim, combined: text })
      },
      (message) => {
        error = message || 'Apple Speech transcription failed.'
      },
    )
    .then(
      () => {
        // Sent and cleared in one synchronous step, so no new sound can get ahead of the queue.
        waiting?.forEach(stream)
        waiting = null
      },
      (problem) => {
        // The failure is kept rather than thrown, so `finish` can await `ready` and report it.
        error = errorText(problem)
      },
    )

  async function finish(): Promise<Recognized> {
    await ready
    // The program has heard nothing but the beginning, at most.
    if (error !== null) return { text: '', error, incomplete: true }
    const stopped = await speech.stopStream()
    return { text: stopped.text || text, error: stopped.error, incomplete: stopped.error !== null }
  }

  return {
    hear(samples) {
      if (waiting) waiting.push(samples)
      else stream(samples)
    },
    finish,
    abandon: () => void speech.cancelStream().catch(() => {}),
  }
}
