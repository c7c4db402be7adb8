// Which key starts and ends a demo take. A key may come up before its take has quite begun, and somebody may
// leave before that: either way no microphone stays open.

import type { WidgetCommand } from '../../../../main/ipc/notifications'
import type { DictationState } from '../../../../main/ipc/schemas'

type Status = DictationState['status']
type Reaction = 'start' | 'stop' | 'cancel' | 'hold' | 'release' | null

function reactionTo({ action, nativeTrigger }: WidgetCommand, status: Status): Reaction {
  const isResting = status === 'idle' || status === 'error'
  if (action === 'cancel-recording') return isResting ? null : 'cancel'
  if (action === 'stop-recording') {
    return status === 'recording' ? 'stop' : status === 'starting' ? 'release' : null
  }
  if (action === 'toggle-recording') return isResting ? 'start' : status === 'recording' ? 'stop' : null
  if (action !== 'start-recording' && nativeTrigger !== 'fn_key') return null
  return isResting ? 'start' : status === 'starting' ? 'hold' : null
}

interface TakeControlDeps {
  /** Settles when the take records, or when it has failed. */
  begin(): Promise<void>
  end(): Promise<void>
  cancel(): Promise<void>
  getStatus(): Status
}

export function createTakeControl({ begin, end, cancel, getStatus }: TakeControlDeps) {
  let beginning: object | null = null
  let isReleased = false

  async function start(): Promise<void> {
    const own = {}
    beginning = own
    isReleased = false
    await begin().catch(() => {})
    // Cancelling may have come before the take had quite begun, and then it did nothing.
    if (beginning !== own) return cancel()
    beginning = null
    if (isReleased && getStatus() === 'recording') await end()
  }

  /** Ends the take without its words. */
  async function drop(): Promise<void> {
    beginning = null
    await cancel()
  }

  return {
    async react(command: WidgetCommand): Promise<void> {
      const reaction = reactionTo(command, beginning ? 'starting' : getStatus())
      if (reaction === 'start') await start()
      else if (reaction === 'stop') await end()
      else if (reaction === 'cancel') await drop()
      else if (reaction) isReleased = reaction === 'release'
    },
    drop,
  }
}
