// Whether a take is live in the core. What must not change during a take asks here first.

import { debugLog } from '../analytics/client'
import { showInfoToast } from '../components/ui/toasts'

const DICTATION_SESSION_ACTIVE_EVENT = 'wembrix:dictation-session-active'

let sessionActive = false

export const isDictationSessionActive = (): boolean => sessionActive

export function setDictationSessionActive(active: boolean): void {
  if (active === sessionActive) return
  sessionActive = active
  debugLog('[dictation-lock] active', { active })
  window.dispatchEvent(new CustomEvent(DICTATION_SESSION_ACTIVE_EVENT, { detail: { active } }))
}

/** Tells whether a change must wait for the end of a dictation. The user has then been told why. */
export function blockWhileDictating(message: string): boolean {
  if (!sessionActive) return false
  debugLog('[dictation-lock] blocked a change', {})
  showInfoToast(message)
  return true
}
