// What kind of card the core's overlay fields describe.

import type { Snapshot, ToneOption } from '../state/snapshot'

/**
 * The overlay compares cards by their JSON without tones and activeToneId, so a field added here
 * also decides whether a card counts as a new one.
 */
export type Card = { title: string; footer: string | null } & (
  | { kind: 'credits'; variant: string; note: string | null }
  | { kind: 'reminder' }
  | { kind: 'action'; actionId: string; button: string }
  | { kind: 'notice'; button: string | null; section: string | null }
  | { kind: 'ready'; tones: ToneOption[]; activeToneId: string | null }
)

/**
 * The first field that is set wins, so the order of these checks is the priority. With text 'a',
 * undo action 'x' and label 'b' the result is an action card with button 'b', and the notice
 * branch is not reached.
 */
export function cardOf(state: Snapshot): Card | null {
  if (!state.pasteText) return null
  const text = { title: state.pasteText, footer: state.pasteFooterText }
  if (state.pasteCreditsVariant) {
    return { ...text, kind: 'credits', variant: state.pasteCreditsVariant, note: state.pasteCreditsNote }
  }
  if (state.pasteReminderMode) return { ...text, kind: 'reminder' }
  if (state.pasteUndoActionId) {
    // Null or undefined gives 'Add'; an empty label would stay empty.
    const button = state.pasteActionLabel ?? 'Add'
    return { ...text, kind: 'action', actionId: state.pasteUndoActionId, button }
  }
  if (state.pasteActionLabel) {
    return { ...text, kind: 'notice', button: state.pasteActionLabel, section: state.pasteActionSection }
  }
  if (state.pastePersist) {
    const { pasteToneOptions, pasteActiveToneId } = state
    return { ...text, kind: 'ready', tones: pasteToneOptions ?? [], activeToneId: pasteActiveToneId }
  }
  return { ...text, kind: 'notice', button: null, section: null }
}
