// The device's two hotkeys. The widget watches most of them itself; only an ordinary key combination is
// registered here as a global shortcut.

import type { Platform } from '../../../platform'
import { createListeners } from '../../../platform/listeners'
import { isPrimaryNativeHotkey, type UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import type { createStoredHotkeys, HotkeysPatch } from './stored'

export interface HotkeysDeps {
  stored: ReturnType<typeof createStoredHotkeys>
  platform: Pick<Platform, 'app' | 'shortcuts'>
  toggleRecording(): void
  broadcast(hotkeys: UserHotkeys): void
  widget: { syncHotkeys(hotkeys: UserHotkeys): void; syncPushToTalkSuspended(suspended: boolean): void }
  syncFnKey(pushToTalkHotKey: string): Promise<void>
}

export type GlobalHotkeys = ReturnType<typeof createGlobalHotkeys>

export function createGlobalHotkeys({ stored, platform, widget, ...deps }: HotkeysDeps) {
  let current: UserHotkeys | null = null
  let registered: string | null = null
  let releasedAtQuit = false
  const changed = createListeners<[UserHotkeys]>()

  function unregister(): void {
    if (registered) platform.shortcuts.unregister(registered)
    registered = null
  }

  function apply(hotkeys: UserHotkeys): UserHotkeys {
    unregister()
    const accelerator = hotkeys.primaryHotKey.trim()
    if (accelerator && !isPrimaryNativeHotkey(accelerator)) {
      registered = accelerator
      // A combination that is taken, or that nobody can read, stays without effect.
      void platform.shortcuts.register(accelerator, deps.toggleRecording).catch(() => false)
    }
    current = hotkeys
    deps.broadcast(hotkeys)
    changed.emit(hotkeys)
    queueMicrotask(() => widget.syncHotkeys(hotkeys))
    return hotkeys
  }

  function applyAndSync(hotkeys: UserHotkeys): UserHotkeys {
    apply(hotkeys)
    void deps.syncFnKey(hotkeys.pushToTalkHotKey)
    return hotkeys
  }

  function getCurrentHotkeys(): UserHotkeys {
    current ??= stored.get()
    return current
  }

  return {
    getCurrentHotkeys,
    onHotkeysChanged: changed.add,
    updateGlobalHotkeys: async (patch: HotkeysPatch) => applyAndSync(await stored.set(patch)),
    /** At start-up, and again whenever the widget is shown for a new session. */
    initGlobalHotkeys(): UserHotkeys {
      if (!releasedAtQuit) {
        releasedAtQuit = true
        platform.app.onBeforeQuit(() => {
          unregister()
          platform.shortcuts.unregisterAll()
        })
      }
      return applyAndSync(stored.get())
    },
    /** The main window is about to capture a new shortcut: the old ones must not start a take. */
    pauseGlobalHotkeys(): void {
      unregister()
      queueMicrotask(() => widget.syncPushToTalkSuspended(true))
    },
    resumeGlobalHotkeys(): void {
      if (current) apply(current)
      queueMicrotask(() => widget.syncPushToTalkSuspended(false))
    },
  }
}
