// The take's sound: raw signed 16-bit samples, mono, 16000 a second, onto the pipe that the core reads.

import type { Send } from '../lines'
import type { Microphone, MicrophoneFailure, MicrophoneOptions } from './microphone'

/** From the press of the talk key to the core's order to listen; longer, and the press was only a tap. */
const PREPARED_MS = 800
/** The same for a press during the last moment of the take before, whose microphone the core closes meanwhile. */
const PRESSED_MS = 300
/** While the key is held, the core may only be busy. One that wants no take doesn't say so, hence the limit. */
const HELD_MS = 5000

interface Deps {
  /** The pipe that the core reads; null when there is none, and so nobody to hear. */
  fd: number | null
  send: Send
  openMicrophone(options: MicrophoneOptions): Microphone
}

export function createCapture({ fd, send, openMicrophone }: Deps) {
  let open: { microphone: Microphone; label?: string; heard: boolean; failure?: MicrophoneFailure } | null =
    null
  let requestId: string | null = null
  let confirmed = false
  let preparedAt = 0
  let unused: ReturnType<typeof setTimeout> | undefined
  let pressed: ReturnType<typeof setTimeout> | undefined
  let lastLabel: string | undefined

  function listen(label?: string): void {
    if (fd === null) return
    const session: NonNullable<typeof open> = {
      label,
      heard: false,
      microphone: openMicrophone({
        fd,
        label,
        onSound() {
          session.heard = true
          confirm()
        },
        onFailure(failure) {
          session.failure = failure
          fail()
        },
      }),
    }
    open = session
  }

  /**
   * People begin to speak as they press the key, before it is known that they hold it. The sound of that moment
   * is kept for the take, or forgotten when there is none: also what was said since an earlier press.
   */
  function prepare(): void {
    if (requestId !== null) {
      clearTimeout(pressed)
      pressed = setTimeout(forgetPress, PRESSED_MS)
      return
    }
    stop()
    listen(lastLabel)
    preparedAt = Date.now()
    stopUnlessWantedIn(PREPARED_MS)
  }

  /** The key turns out to be held to talk, or is up again. */
  function hold(isHeld: boolean): void {
    if (requestId !== null) return
    stopUnlessWantedIn(isHeld ? HELD_MS : preparedAt + PREPARED_MS - Date.now())
  }

  function stopUnlessWantedIn(ms: number): void {
    clearTimeout(unused)
    unused = setTimeout(stop, ms)
  }

  function forgetPress(): void {
    clearTimeout(pressed)
    pressed = undefined
  }

  function start(id: string, label?: string): void {
    if (requestId !== null || open?.label !== label || open?.failure) stop()
    clearTimeout(unused)
    requestId = id
    confirmed = false
    lastLabel = label
    if (fd === null) {
      send('audio-capture-error', { requestId, code: 'engine-failed', message: 'There is no audio pipe' })
      return
    }
    if (!open) listen(label)
    confirm()
  }

  function confirm(): void {
    if (requestId === null || confirmed || !open?.heard) return
    confirmed = true
    open.microphone.write()
    send('audio-capture-started', { requestId })
  }

  function fail(): void {
    if (requestId === null || !open?.failure) return
    // A missing microphone is reported as such, also in the middle of a take.
    if (confirmed && open.failure.code === 'engine-failed') send('audio-capture-stopped')
    else send('audio-capture-error', { requestId, ...open.failure })
    stop()
  }

  function stop(): void {
    clearTimeout(unused)
    open?.microphone.close()
    open = null
    requestId = null
  }

  return {
    prepare,
    hold,
    start,
    /** The take is over, and the next one may have begun. */
    stop(): void {
      stop()
      if (pressed !== undefined) prepare()
      forgetPress()
    },
  }
}
