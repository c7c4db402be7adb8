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

const stageOf = ({ phase, isProcessing }: Snapshot): Stage =>
  phase !== 'recording' ? 'rest' : isProcessing ? 'working' : 'listening'

export function createNarrator(pill: Native) {
  const button = pill.get_accessible()
  button.set_role(Atk.Role.PUSH_BUTTON)
  button.set_name(NAMES.rest)
  // Nobody sees it: screen readers read notifications out, whichever program is in front.
  const speaker = new Gtk.Label()
  speaker.get_accessible().set_role(Atk.Role.NOTIFICATION)
  speaker.get_accessible().set_parent(button)
  let told: Stage = 'rest'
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
    told = stageOf(state)
    if (told === before) return
    button.set_name(NAMES[told])
    if (told === 'listening') say('Listening')
    else if (told === 'working') say('Working')
    // A card says itself how the take ended.
    else if (!state.toast && !state.pasteText) say(before === 'working' ? 'Done' : 'Cancelled')
  }

  return {
    follow(state: Snapshot): void {
      if (!latest && stageOf(state) !== told) setTimeout(tell, SETTLE_MS)
      else if (!latest) return
      latest = state
    },
  }
}
