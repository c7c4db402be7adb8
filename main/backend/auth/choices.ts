import type { SessionStore } from './session-store'

type Fields = Record<string, unknown>

/** How this device listens, and by which keys: that holds here at once, whatever becomes of it in the account. */
const OF_DEVICE = ['sttModel', 'useOneKeyForBoth', 'talkShortcut', 'dictationShortcut']

const isSame = (one: unknown, other: unknown): boolean =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null)
const isOfDevice = ([name]: [string, unknown]): boolean => OF_DEVICE.includes(name)

export const areOfDevice = (fields: Fields): boolean => Object.entries(fields).every(isOfDevice)

export type Choices = ReturnType<typeof createChoices>

/**
 * What the user has chosen on this device and the account doesn't have yet. It is kept beside the session, so that the
 * account's old values can't take its place, not even after a restart.
 */
export function createChoices(
  session: Pick<SessionStore, 'user' | 'choices' | 'replacedByChoices' | 'setChoices'>,
) {
  /** Whether these hold is for the account to say, whose answer is on its way. */
  const asked = new Set<string>()

  const pick = (isWanted: (choice: [string, unknown]) => boolean): Fields =>
    Object.fromEntries(Object.entries(session.choices()).filter(isWanted))

  return {
    /** What holds already: that of the device, and what an earlier run left behind. */
    holding: () => pick((choice) => isOfDevice(choice) || !asked.has(choice[0])),
    add(fields: Fields): void {
      const choices = session.choices()
      const known = session.user() ?? ({} as Fields)
      const replaced = { ...session.replacedByChoices() }
      for (const name of Object.keys(fields)) {
        asked.add(name)
        // The account may have got an earlier choice of this device, although its answer was lost.
        const isLater = name in choices
        const former = isLater ? choices[name] : known[name]
        const earlier = (isLater && replaced[name]) || []
        replaced[name] = [...earlier.filter((value) => !isSame(value, former)), former]
      }
      session.setChoices({ ...choices, ...fields }, replaced)
    },
    /** Forgets what the account has by now, or will never take. */
    settle(record: Fields): void {
      session.setChoices(pick(([name, value]) => !isSame(value, record[name])))
    },
    /** Forgets what another device has changed since: its value is the later one. */
    giveWay(record: Fields): void {
      const replaced = session.replacedByChoices()
      session.setChoices(
        pick(([name]) => replaced[name]?.some((value) => isSame(value, record[name])) ?? true),
      )
    },
    /** Forgets fields that the account did not take, except those of the device. */
    giveUp(fields: Fields): void {
      session.setChoices(pick((choice) => isOfDevice(choice) || !isSame(choice[1], fields[choice[0]])))
    },
  }
}
