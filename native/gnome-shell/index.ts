// The extension that gives the application on Wayland what X11 gives every program: the talk key, the window in front, and
// the few shortcuts that put a text there. GNOME calls these two when the user signs in, and around each lock of the screen.

import Meta from 'gi://Meta'
import { removeWithoutApplication } from './removal'
import { startService } from './service'

let end: (() => void) | null = null

export function enable(): void {
  // The newest versions have nothing else, and may not know the question.
  const isOnWayland: boolean = Meta.is_wayland_compositor?.() ?? true
  if (!removeWithoutApplication() && isOnWayland) end = startService()
}

export function disable(): void {
  end?.()
  end = null
}
