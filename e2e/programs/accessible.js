// Runs under gjs: what a screen reader could read and do, as commands.
//   list APP                     every named element of an application and every notification, a JSON line each
//   press APP ROLE NAME          presses the first such element
//   text APP                     the text of the first editable element
//   hear APP                     the name of each notification from now on, after a line that says "ready"

import Atspi from 'gi://Atspi?version=2.0'
import GLib from 'gi://GLib'

const [command, application, ...rest] = ARGV

function* applications() {
  const desktop = Atspi.get_desktop(0)
  for (let at = 0; at < desktop.get_child_count(); at++) {
    const app = desktop.get_child_at_index(at)
    if (app?.get_name()?.toLowerCase().includes(application.toLowerCase())) yield app
  }
}

function* elements(element, depth = 0) {
  if (!element || depth > 60) return
  yield element
  for (let at = 0; at < element.get_child_count(); at++)
    yield* elements(element.get_child_at_index(at), depth + 1)
}

function* all() {
  for (const app of applications()) yield* elements(app)
}

const isShown = (element) => element.get_state_set().contains(Atspi.StateType.SHOWING)

/** Since Debian 13, a push button is called a button. */
const roleOf = (element) => element.get_role_name().replace(/^button$/, 'push button')

function press([role, name]) {
  for (const element of all()) {
    if (roleOf(element) !== role || element.get_name() !== name || !isShown(element)) continue
    const done = Atspi.Action.prototype.do_action.call(element, 0)
    return print(done ? 'pressed' : 'refused')
  }
  print('missing')
}

function text() {
  for (const element of all()) {
    if (!element.get_state_set().contains(Atspi.StateType.EDITABLE) || !element.get_text_iface()) continue
    return print(Atspi.Text.prototype.get_text.call(element, 0, element.get_character_count()))
  }
}

function list() {
  for (const element of all()) {
    const [role, name] = [roleOf(element), element.get_name()]
    if (name || role === 'notification') print(JSON.stringify({ role, name, shown: isShown(element) }))
  }
}

function hear() {
  const listener = Atspi.EventListener.new(({ source, detail1: isThere }) => {
    const isOurs = source.get_application()?.get_name() === application
    if (isOurs && isThere && source.get_role() === Atspi.Role.NOTIFICATION) print(source.get_name())
  })
  listener.register('object:state-changed:showing')
  print('ready')
  Atspi.event_main()
}

GLib.set_prgname('accessible')
Atspi.init()
;({ list, press, text, hear })[command](rest)
