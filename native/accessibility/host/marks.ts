// What was marked last, in any program. The window system hands it out, also for programs that show nobody their text.

import { isOfferedBy } from '../../../gjs/x11/process'
import { isOfTk } from '../../../gjs/x11/window'
import { selectsByMoving, takesClipboardWhenRead, tellsOnlyByCopying, typesCommands } from '../habits'
import type { Activity, Traces } from './activity'
import type { Clipboard } from './clipboard'
import type { Program } from './program'

/** The desktop may tell of a mark before it tells of the key or the mouse that made it. */
const SETTLE_MS = 150

interface Mark {
  /** The program that the text was marked in; missing when that text is no longer there. */
  programId?: string
  /** What had been done by then; null right after the mark. */
  moment: Traces | null
}

export interface Marks {
  /** The text that was marked last, if it was in this program; it may be long since it was. */
  textIn(program: Program): Promise<string>
  /** Whether the user has done nothing since that could have taken the mark away. */
  isFresh(): boolean
  /** What was marked is no longer there. */
  forget(): void
  /** Another one each time that the user marks something. */
  last(): Mark
}

export function watchMarks(marked: Clipboard, clipboard: Clipboard, activity: Activity): Marks {
  let last: Mark = { moment: null }
  let settled = last
  let settling: number | undefined
  /** The program that has marked something last, be it gone by now. */
  let owner: string | undefined

  /**
   * Programs mark a text again by themselves: Emacs at any key, Chromium while somebody types or cuts, and code editors
   * mark the line that they are made to copy.
   */
  function isByHand({ programId }: Mark, { did, selector }: Traces): boolean {
    if (programId === undefined) return true
    if (selector === 'nobody') return false
    if (did === 'writes' && !typesCommands(programId)) return false
    if (did === 'moves' && !selectsByMoving(programId)) return false
    return settled.moment === null || activity.since(settled.moment)
  }

  marked.watch((programId) => {
    owner = programId
    last = { programId, moment: null }
    clearTimeout(settling)
    settling = setTimeout(() => {
      const now = activity.now()
      if (isByHand(last, now)) settled = Object.assign(last, { moment: now })
      last = settled
    }, SETTLE_MS)
  })

  return {
    async textIn({ id, window }) {
      if (id !== (isOfTk(window) ? owner : last.programId)) return ''
      // They mark nothing once nothing is selected, and KDE puts there what was copied last.
      if (tellsOnlyByCopying(id) && !isOfferedBy(window, 'PRIMARY')) return ''
      return takesClipboardWhenRead(id) ? clipboard.keepDuring(marked.readText) : marked.readText()
    },
    isFresh: () => last.moment === null || !activity.since(last.moment),
    forget() {
      clearTimeout(settling)
      settled = last = { moment: activity.now() }
    },
    last: () => last,
  }
}
