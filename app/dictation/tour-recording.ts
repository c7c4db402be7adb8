// What the product tour learns of the takes that run in the core while it is shown.

export const TOUR_RECORDING_OUTPUT_EVENT = 'wembrix:tour-recording-output'

let takeProcessing = false

/** A take's words are being worked on. */
export const isWidgetTakeProcessing = (): boolean => takeProcessing
export function setWidgetTakeProcessing(processing: boolean): void {
  takeProcessing = processing
}

/** An empty text: the tour's take produced nothing. */
export function publishTourRecordingOutput(text: string): void {
  window.dispatchEvent(new CustomEvent(TOUR_RECORDING_OUTPUT_EVENT, { detail: { text } }))
}
