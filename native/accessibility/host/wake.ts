import Gdk from 'gi://Gdk?version=3.0'
import { askActiveWindow } from '../../../gjs/x11/window'

/** No program asks for it, so that none minds an answer about it. */
const NOTHING = '_WEMBRIX_NOTHING'

/**
 * Sends the window in front an event without a meaning. Chromium now and then leaves an event lying until the next
 * one reaches it, for up to a second.
 */
export function wakeProgramInFront(): void {
  askActiveWindow((window) => Gdk.selection_send_notify(window, NOTHING, NOTHING, 'NONE', 0))
}
