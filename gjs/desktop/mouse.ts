// What the mouse does on the windows of all programs.

import { nativeWindow, watchShell } from '../gnome/shell'
import { type Mouse as MouseInX, watchMouse as watchMouseInX } from '../x11/mouse'
import { areOfOneProgram } from '../x11/process'
import { askActiveWindow } from '../x11/window'

const WHEEL = 4

interface Mouse extends Omit<MouseInX, 'onClickBeside'> {
  /** On a menu, or something else that the program in front shows beside its window. */
  onMenu(): void
}

export function watchMouse({ onMenu, ...mouse }: Mouse): void {
  watchMouseInX({
    ...mouse,
    onClickBeside(window) {
      if (askActiveWindow((front) => areOfOneProgram(window, front.get_xid()))) onMenu()
    },
  })
  watchShell({
    onButton({ button, pressed, window, pid, ...click }) {
      const front = nativeWindow()
      // X11 tells of its own windows.
      if (!window && !front) return
      if (button === WHEEL) return pressed ? mouse.onWheel() : undefined
      if (!pressed) return mouse.onRelease(click)
      if (window) mouse.onClick({ id: window, pid }, click)
      else if (pid === front?.pid) onMenu()
    },
  })
}
