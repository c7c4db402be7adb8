/*
 * Keeps two things in JSON files of the device: which credit notices each user has had, and the
 * preferred microphone. Each file is read at first need and answered from memory afterwards, so a
 * setter changes memory first and then writes.
 */
import { toBackendUserUid } from '../../../shared/account/uid'
import type { CreditsNudgeLatchesMigration } from '../../ipc/schemas'
import type { DeviceSettings } from '../../persistence/settings/settings'
import type { CreditsNudgeLatches } from '../ports'

type LatchesByUser = Record<string, CreditsNudgeLatches>

/**
 * One object shared by all users without an entry, so it must not be changed in place.
 */
const NO_LATCHES: CreditsNudgeLatches = { tier: null, freeCreditsOut: false }

/**
 * Null and undefined become an empty object and fail, because a missing tier is undefined, not
 * null.
 */
const isLatches = (value: unknown): value is CreditsNudgeLatches => {
  const { tier, freeCreditsOut } = (value ?? {}) as Record<string, unknown>
  return (tier === null || typeof tier === 'number') && typeof freeCreditsOut === 'boolean'
}

/**
 * An empty object passes. Arrays are shut out by name, since an empty one would pass the last
 * check.
 */
const isLatchesByUser = (value: unknown): value is LatchesByUser =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  Object.values(value).every(isLatches)

const isText = (value: unknown): value is string => typeof value === 'string'

/**
 * Both an empty and a missing uid end up under "anon", so everyone without one shares an entry.
 */
const keyOf = (userId: string | null) => toBackendUserUid(userId) || 'anon'

export type RuntimeSettings = ReturnType<typeof createRuntimeSettings>

/** What this device remembers for takes. A value that can't be written counts until the application ends. */
export function createRuntimeSettings({ createSettingStore }: Pick<DeviceSettings, 'createSettingStore'>) {
  const latchesFile = createSettingStore<LatchesByUser>(
    'credits-nudge-latches.json',
    'latches',
    {},
    isLatchesByUser,
  )
  const audioInputFile = createSettingStore('audio-input.json', 'label', '', isText)
  // Null means not read yet, here and for the label.
  let latches: LatchesByUser | null = null
  let label: string | null = null

  const readLatches = () => {
    latches ??= latchesFile.get()
    return latches
  }

  function setCreditsNudgeLatches(userId: string | null, next: CreditsNudgeLatches): void {
    latches = { ...readLatches(), [keyOf(userId)]: next }
    // The failure is swallowed because memory already holds the new value and the caller gets no
    // promise.
    latchesFile.set(latches).catch(() => {})
  }

  return {
    getCreditsNudgeLatches: (userId: string | null): CreditsNudgeLatches =>
      readLatches()[keyOf(userId)] ?? NO_LATCHES,

    setCreditsNudgeLatches,

    /** From the window, which used to keep them: only where this device knows nothing yet. */
    migrateCreditsNudgeLatches({ userId, tier, freeCreditsOut }: CreditsNudgeLatchesMigration): void {
      // Any entry blocks the migration, even one whose tier is null.
      if (!readLatches()[keyOf(userId)]) setCreditsNudgeLatches(userId, { tier, freeCreditsOut })
    },

    /** Null for the system's default microphone. */
    getPreferredAudioInputLabel(): string | null {
      // An empty label is kept as read, so the file isn't asked again; only the return turns it
      // into null.
      label ??= audioInputFile.get().trim()
      return label || null
    },

    /** Rejects when the choice won't outlive the application. */
    async setPreferredAudioInputLabel(next: string | null): Promise<void> {
      // Set before the write, so it holds even when this rejects. Null and blank text both become
      // empty.
      label = next?.trim() ?? ''
      await audioInputFile.set(label)
    },
  }
}
