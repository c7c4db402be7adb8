// The window in front, whichever way its program has to the screen: by X11, or on Wayland by the shell alone.

import { nativeWindow } from '../gnome/shell'
import { askActiveWindow, factsOf, type WindowFacts } from '../x11/window'

export const frontWindow = (): WindowFacts | null => askActiveWindow(factsOf) ?? nativeWindow()
