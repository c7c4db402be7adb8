// What was marked last, in any program. The window system hands it out, also for programs that show nobody their text.

import { typesCommands } from '../habits'
import type { Activity } from './activity'
import type { Clipboard } from './clipboard'
import type { Program } from './program'

/** The desktop may tell of a mark before it tells of the key or the mouse that made it. */
const SETTLE_MS = 150

const LONG_AGO = { window: -1, keys: -1, x: 0, y: 0 }

export interface Marks {
  /** The text that was marked last, if it was in this program; it may be long since it was. */
  textIn(program: Program): Promise<string>
  /** Whether the user has done nothing since that could have taken the mark away. */
  isFresh(): boolean
  /** What was marked is no longer there. */
  forget(): void
  /** Another number for each mark. */
  count(): number
}

export function watchMarks(marked: Clipboard, activity: Activity): Marks {
  let programId: string | undefined
  /** When the text was marked; null right after that. */
  let moment: ReturnType<Activity['now']> | null = null
  let settling: number | undefined
  let count = 0

  const isFresh = (): boolean => moment === null || !activity.since(moment)

  marked.watch((changedIn) => {
    // Emacs marks the same text again at any key, be it the talk key.
    if (changedIn === undefined || changedIn !== programId || !isFresh()) count++
    programId = changedIn
    moment = null
    clearTimeout(settling)
    settling = setTimeout(() => {
      // Chromium marks an old text again while somebody types, and typing selects nothing.
      const isOld = activity.isTyping() && !typesCommands(programId ?? '')
      moment = isOld ? LONG_AGO : activity.now()
    }, SETTLE_MS)
  })

  return {
    textIn: async (program) => (programId === program.id ? marked.readText() : ''),
    isFresh,
    forget() {
      programId = undefined
    },
    count: () => count,
  }
}
