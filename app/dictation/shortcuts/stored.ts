import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'

/** Reads the hotkeys of this device; null when the core doesn't tell. */
export async function readStoredHotkeys(): Promise<UserHotkeys | null> {
  const stored = await window.conveyor.app.getHotkeys().catch(() => null)
  if (!stored?.primaryHotKey) return null
  return { ...stored, pushToTalkHotKey: stored.pushToTalkHotKey || 'Fn' }
}
