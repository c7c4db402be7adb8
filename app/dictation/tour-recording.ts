// What the product tour learns of the takes that run in the core while it is shown, and what it tells the core.

import type { TourRecordingState } from '../../main/ipc/schemas'

export const TOUR_RECORDING_OUTPUT_EVENT = 'wembrix:tour-recording-output'

let takeProcessing = false

/** Whether the words of a take are being worked on. */
export const isWidgetTakeProcessing = (): boolean => takeProcessing
export function setWidgetTakeProcessing(processing: boolean): void {
  takeProcessing = processing
}

/** Hands the tour the text of a take. An empty one means that the take produced nothing. */
export function publishTourRecordingOutput(text: string): void {
  window.dispatchEvent(new CustomEvent(TOUR_RECORDING_OUTPUT_EVENT, { detail: { text } }))
}

const INACTIVE_STATE: TourRecordingState = {
  active: false,
  toneOverrideId: null,
  additionalInstructions: null,
  commandSelectionText: null,
}

/**
 * Tells the core how far the tour is. While it is active, the core sends the texts of takes to the tour, and not to
 * the program in front.
 */
export function setTourRecordingState(next: Partial<TourRecordingState>): void {
  const { toneOverrideId, additionalInstructions, commandSelectionText } = next
  const state: TourRecordingState = next.active
    ? {
        active: true,
        toneOverrideId: toneOverrideId?.trim() || null,
        additionalInstructions: additionalInstructions?.trim() || null,
        commandSelectionText: commandSelectionText?.trim() || null,
      }
    : INACTIVE_STATE
  void window.conveyor.dictationRuntime?.setTourState(state).catch(() => {})
}
