// What the extension for GNOME's shell and the application's programs say to each other on the user's bus. On Wayland, nobody
// but the shell sees the keys, and knows which window is in front.

/** An application that is newer than the extension must not find it: the number goes up with each change below. */
export const SHELL = 'ai.wembrix.Shell1'
export const SHELL_PATH = '/ai/wembrix/Shell'

/**
 * All that the application ever presses in other programs. Letters lie elsewhere in other keyboard layouts, so that their key in
 * each of the user's is named with them.
 */
export const SHORTCUTS = [
  'Ctrl+c',
  'Ctrl+v',
  'Ctrl+z',
  'Ctrl+Insert',
  'Shift+Insert',
  'Shift+Left',
  'Shift+Right',
  'Delete',
  'F2',
] as const
export type Shortcut = (typeof SHORTCUTS)[number]

/**
 * `Follow`: tell me all that follows, for as long as I am on the bus; `talkKey` stands for Fn. Answers with the number of the
 * newest window.
 * `Press`: press one of the shortcuts above in this window, if it is still in front and nobody holds a modifier.
 * `Grab`: take a combination ("Ctrl+Shift+space") from all programs until I leave, and tell me of it.
 * `Focus`: give the keyboard back to this window.
 *
 * `Window`: another one is in front, calls itself otherwise, or was moved. Those of X11, and none at all, have the number 0.
 * `shadow` is how far it reaches beyond the corner of its place.
 * `Key`: the number of a key that somebody may talk with. Of any other one, it only says how many are held.
 * `Done`: what a key may have done in the program, and to what is selected there. It never says which key. `endsWord` tells of
 * the space bar, but not where passwords are typed.
 * `Button`: where the mouse was pressed or let go, in which window, and the process that shows what lies under it.
 */
export const SHELL_INTERFACE = `<node><interface name="${SHELL}">
  <method name="Follow"><arg name="talkKey" type="u"/><arg name="newest" type="u" direction="out"/></method>
  <method name="Press">
    <arg name="window" type="u"/><arg name="shortcut" type="s"/><arg name="keys" type="au"/>
    <arg name="isPressed" type="b" direction="out"/>
  </method>
  <method name="Grab"><arg name="combination" type="s"/><arg name="isFree" type="b" direction="out"/></method>
  <method name="Release"><arg name="combination" type="s"/></method>
  <method name="Focus"><arg name="window" type="u"/></method>
  <signal name="Window">
    <arg name="id" type="u"/><arg name="pid" type="u"/><arg name="class" type="s"/><arg name="title" type="s"/>
    <arg name="place" type="(iiii)"/>
    <arg name="shadow" type="(ii)"/>
  </signal>
  <signal name="Key"><arg name="code" type="u"/><arg name="pressed" type="b"/></signal>
  <signal name="Done">
    <arg name="did" type="s"/><arg name="selector" type="s"/><arg name="endsWord" type="b"/>
  </signal>
  <signal name="Button">
    <arg name="button" type="u"/><arg name="pressed" type="b"/><arg name="time" type="u"/><arg name="isShifted" type="b"/>
    <arg name="place" type="(ii)"/><arg name="window" type="u"/><arg name="pid" type="u"/>
  </signal>
  <signal name="Combination"><arg name="combination" type="s"/></signal>
</interface></node>`
