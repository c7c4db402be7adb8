// The floating widget: listens for the talk key, hears the microphone, shows what the core is doing, and never
// takes the keyboard from the program that the words are for.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import { createCapture } from './audio/capture'
import { createSend, type Message, readMessages } from './bridge/lines'
import { createFrontmost } from './frontmost/context'
import { createTokenOf, DEFAULT_FN_KEYCODE } from './keys/codes'
import { createGestures, type Gesture } from './keys/gestures'
import { watchKeys } from './keys/watcher'
import { createPlayers } from './media/players'
import { createPill } from './pill/pill'
import { isStateChannel, mergeState, type Snapshot } from './state/snapshot'

const SIGTERM = 15
const LEAVE_MS = 1000

GLib.set_prgname('WembrixWidget')
Gtk.init(null)

const send = createSend()
const audioFd = GLib.getenv('WIDGET_AUDIO_PIPE_FD')
const capture = createCapture({ fd: audioFd ? Number(audioFd) : null, send })
const frontmost = createFrontmost({ ownPid: new Gio.Credentials().get_unix_pid() })
const players = createPlayers()
const pill = createPill({ onClick: () => send('toggle-recording') })
const gestures = createGestures({
  now: () => GLib.get_monotonic_time() / 1000,
  after(ms, run) {
    const timer = setTimeout(run, ms)
    return () => clearTimeout(timer)
  },
  tokenOf: createTokenOf(Number(GLib.getenv('WEMBRIX_FN_KEYCODE')) || DEFAULT_FN_KEYCODE),
  emit: onGesture,
})
let state: Snapshot | null = null

function onGesture(gesture: Gesture): void {
  switch (gesture.kind) {
    case 'armed':
      return send('push-to-talk-armed')
    case 'start':
      return send('start-recording', gesture.key === 'Fn' ? { nativeTrigger: 'fn_key' } : {})
    case 'stop':
      return send('stop-recording')
    case 'toggle':
      return send('toggle-recording')
    case 'captured':
      return send('push-to-talk-captured', { token: gesture.token })
  }
}

function onMessage({ channel, payload = {} }: Message): void {
  if (isStateChannel(channel)) {
    const next = mergeState(state, channel, payload)
    if (next) show(next)
    return
  }
  switch (channel) {
    case 'widget-bridge:audio-capture-start':
      return capture.start(String(payload.requestId), payload.deviceLabel as string | undefined)
    case 'widget-bridge:audio-capture-stop':
      return capture.stop()
    case 'widget-bridge:get-frontmost-context':
      return send('frontmost-context-result', { requestId: payload.requestId, ...frontmost.read() })
  }
}

function show(next: Snapshot): void {
  if (!state) watchKeys((code, pressed) => (pressed ? gestures.press(code) : gestures.release(code)))
  const recording = next.phase === 'recording'
  if (recording !== (state?.phase === 'recording')) {
    if (!recording) players.resume()
    else if (next.pauseMediaWhileRecording) players.pause()
  }
  state = next
  gestures.configure(next)
  pill.update(next)
}

/** The core has no answer before an account or a window is there, so the question is asked until it has one. */
function askForState(): void {
  if (state) return
  send('request-state')
  setTimeout(askForState, 1000)
}

function leave(): void {
  capture.stop()
  // A player that hangs must not keep the program alive.
  setTimeout(() => Gtk.main_quit(), LEAVE_MS)
  players.resume().then(() => Gtk.main_quit())
}

GLib.unix_signal_add(GLib.PRIORITY_DEFAULT, SIGTERM, () => {
  leave()
  return GLib.SOURCE_REMOVE
})
readMessages(onMessage, leave)
askForState()
Gtk.main()
