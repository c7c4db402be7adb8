import { readFileSync } from 'node:fs'
import {
  DEFAULT_HOTKEYS,
  normalizePrimaryHotkey,
  normalizePushToTalkHotkey,
  type UserHotkeys,
} from '../../../shared/hotkeys/vocabulary'
import { createQueue } from '../../../shared/queue'
import { replaceFile } from '../../persistence/replace-file'

export type HotkeysPatch = Partial<UserHotkeys>

/** Cleans up a stored pair; null when it has no primary hotkey. */
function coerceHotkeys(value: unknown): UserHotkeys | null {
  const { primaryHotKey, pushToTalkHotKey } = (value ?? {}) as Record<string, unknown>
  if (typeof primaryHotKey !== 'string' || !primaryHotKey.trim()) return null
  return {
    primaryHotKey: normalizePrimaryHotkey(primaryHotKey),
    pushToTalkHotKey: normalizePushToTalkHotkey(typeof pushToTalkHotKey === 'string' ? pushToTalkHotKey : ''),
  }
}

export function createStoredHotkeys(path: string) {
  function get(): UserHotkeys {
    try {
      return coerceHotkeys(JSON.parse(readFileSync(path, 'utf8'))) ?? DEFAULT_HOTKEYS
    } catch {
      return DEFAULT_HOTKEYS
    }
  }
  // Changes in quick succession: each builds on what the one before it has written.
  const changes = createQueue()

  return {
    get,
    /** Rejects when the file can't be written. */
    set: (patch: HotkeysPatch): Promise<UserHotkeys> =>
      changes.run(async () => {
        const stored = get()
        const hotkeys = {
          primaryHotKey: patch.primaryHotKey?.trim()
            ? normalizePrimaryHotkey(patch.primaryHotKey)
            : stored.primaryHotKey,
          pushToTalkHotKey: patch.pushToTalkHotKey?.trim()
            ? normalizePushToTalkHotkey(patch.pushToTalkHotKey)
            : stored.pushToTalkHotKey,
        }
        await replaceFile(path, JSON.stringify(hotkeys))
        return hotkeys
      }),
  }
}
