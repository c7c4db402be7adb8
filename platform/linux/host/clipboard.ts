import { type Contents, openSelection, textContents } from '../../../gjs/x11/selection'
import type { Handlers } from '../../hosted/link'
import type { DesktopCalls } from '../../hosted/protocol'

const KEPT_SNAPSHOTS = 4
/** A clipboard manager that hangs must not keep the program alive. */
const STORE_MS = 1000

type ClipboardCalls = Pick<
  DesktopCalls,
  'readClipboard' | 'writeClipboard' | 'saveClipboard' | 'restoreClipboard'
>

/** Offers what the application copies, and keeps what it borrowed the clipboard from. */
export function createClipboard() {
  const clipboard = openSelection('CLIPBOARD')
  const snapshots = new Map<number, Contents>()
  let lastSnapshot = 0

  function offer(contents: Contents): void {
    if (!clipboard.offer(contents)) throw new Error('The clipboard could not be written.')
  }

  async function readAll(): Promise<Contents> {
    const { contents, isWithheld } = await clipboard.read()
    // Whoever asks is about to put something else there, and what its owner doesn't hand out would be lost.
    if (isWithheld) throw new Error('The clipboard could not be read.')
    return contents
  }

  const handlers: Handlers<ClipboardCalls> = {
    readClipboard: clipboard.readText,
    writeClipboard: (text, html) => offer(textContents(text, html)),
    async saveClipboard() {
      const contents = clipboard.offered() ?? (await readAll())
      const id = ++lastSnapshot
      snapshots.set(id, contents)
      snapshots.delete(id - KEPT_SNAPSHOTS)
      return { id }
    },
    restoreClipboard(id) {
      const contents = snapshots.get(id)
      if (!contents) throw new Error('The earlier content of the clipboard is no longer known.')
      snapshots.delete(id)
      offer(contents)
    },
  }
  return {
    handlers,
    /** A clipboard manager, where there is one, takes over what would be lost with this program. */
    close: () => Promise.race([clipboard.store(), new Promise<void>((late) => setTimeout(late, STORE_MS))]),
  }
}
