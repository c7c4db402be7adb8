// Runs under gjs: presses and releases the talk key, and tells when the editor's text changes. All times are those
// of the system's monotonic clock, in milliseconds.

import Atspi from 'gi://Atspi?version=2.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'

const now = () => GLib.get_monotonic_time() / 1000
const tell = (event, at) => print(JSON.stringify({ event, at }))

let editor = null

function press(synth, event) {
  tell(event, now())
  Atspi.generate_keyboard_event(151, null, synth)
}

const commands = {
  down: () => press(Atspi.KeySynthType.PRESS, 'down'),
  up: () => press(Atspi.KeySynthType.RELEASE, 'up'),
  /** The same end without the application: a text that is simply put there. */
  type() {
    tell('type', now())
    editor.insert_text(0, 'The weather is very nice today. ', 32)
  },
  clear: () => editor.set_text_contents(''),
}

function* elements(element) {
  if (!element) return
  yield element
  for (let at = 0; at < element.get_child_count(); at++) yield* elements(element.get_child_at_index(at))
}

Atspi.init()
const desktop = Atspi.get_desktop(0)
for (let at = 0; at < desktop.get_child_count(); at++) {
  const application = desktop.get_child_at_index(at)
  if (application?.get_name() !== 'zenity') continue
  for (const element of elements(application))
    if (element.get_state_set().contains(Atspi.StateType.EDITABLE)) editor = element
}
const listener = Atspi.EventListener.new((event) => {
  if (event.source.get_application()?.get_name() === 'zenity') tell('text', now())
})
listener.register('object:text-changed:insert')

const input = new Gio.DataInputStream({ base_stream: new Gio.UnixInputStream({ fd: 0 }) })
const next = () =>
  input.read_line_async(GLib.PRIORITY_DEFAULT, null, (_, result) => {
    const [line] = input.read_line_finish_utf8(result)
    if (line === null) return Atspi.event_quit()
    commands[line]()
    next()
  })
next()
tell('ready', now())
Atspi.event_main()
