// What a screen reader knows of the pill. Whoever can't see it is told when the microphone is open, and when the words
// are there.

import Atk from 'gi://Atk?version=1.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import type { Snapshot } from '../state/snapshot'

type Stage = 'rest' | 'listening' | 'working'

const NAMES: Record<Stage, string> = {
  rest: 'Wembrix',
  listening: 'Wembrix, listening',
  working: 'Wembrix, working',
}
/** The core tells of a change in several messages. */
const SETTLE_MS = 100

/** The work on a command from the selection bubble shows there alone, and on the pill nothing. */
function stageAfter(before: Stage, { phase, isProcessing }: Snapshot): Stage {
  if (phase !== 'recording' && (before === 'rest' || !isProcessing)) return 'rest'
  return isProcessing ? 'working' : 'listening'
}

export function createNarrator(pill: Native) {
  const button = pill.get_accessible()
  button.set_role(Atk.Role.PUSH_BUTTON)
  button.set_name(NAMES.rest)
  // Nobody sees it: screen readers read notifications out, whichever program is in front.
  const speaker = new Gtk.Label()
  speaker.get_accessible().set_role(Atk.Role.NOTIFICATION)
  speaker.get_accessible().set_parent(button)
  let told: Stage = 'rest'
  /** A take can be given up until its words are worked on. That may be over before anybody was told. */
  let isWorkedOn = false
  let latest: Snapshot | null = null

  function say(words: string): void {
    const notification = speaker.get_accessible()
    notification.set_name(words)
    notification.notify_state_change(Atk.StateType.SHOWING, true)
  }

  function tell(): void {
    const state = latest!
    latest = null
    const before = told
    told = stageAfter(told, state)
    if (told === before) return
    button.set_name(NAMES[told])
    if (told === 'listening') say('Listening')
    else if (told === 'working') say('Working')
    // A card says itself how the take ended.
    else if (!state.toast && !state.pasteText) say(isWorkedOn ? 'Done' : 'Cancelled')
  }

  return {
    follow(state: Snapshot): void {
      const stage = stageAfter(told, state)
      if (stage !== 'rest') isWorkedOn = stage === 'working'
      if (!latest && stage !== told) setTimeout(tell, SETTLE_MS)
      else if (!latest) return
      latest = state
    },
  }
}
