// Sees the keys and mouse buttons on the whole desktop, and takes none away from the program in front. X11 doesn't know what is
// pressed in native programs on Wayland. The shell knows it of all.

import { heldKeys, isShellThere, watchShell } from '../gnome/shell'
import { type Hands, watchHands as watchHandsInX } from '../x11/hands'

export function watchHands({ onHeld, onKey, onButton }: Required<Hands>): void {
  watchHandsInX({
    onHeld,
    onKey: (code, pressed) => void (isShellThere() || onKey(code, pressed)),
    onButton: (button, pressed, time) => void (isShellThere() || onButton(button, pressed, time)),
  })
  onHeld(heldKeys())
  watchShell({ onKey, onButton: ({ button, pressed, time }) => onButton(button, pressed, time) })
}
