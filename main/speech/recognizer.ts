// What a take asks of whoever turns its sound into text, be it the speech service or the program on this device.

export interface Transcript {
  /** Words that will not change any more. */
  final: string
  /** The current guess for the words after them. */
  interim: string
}

export interface HeardSoFar extends Transcript {
  /** Both as one text: the guess may go on in the middle of a word. */
  combined: string
}

export interface Recognized {
  text: string
  /** Words may be missing. */
  incomplete: boolean
  /** Why words may be missing; null when nobody knows. */
  error: string | null
}

export interface RecognizerEvents {
  onTranscript(heard: HeardSoFar): void
  /** The take will never be heard, as when its user has no credits. Any other trouble waits for the end of the take. */
  onRefused(error: Error): void
}

export interface Recognizer {
  /** Takes sound as it comes, also while the way to the service is still being opened. */
  hear(samples: Int16Array): void
  /** Nothing more was said: resolves with the words. Never rejects. For silence nobody waits long. */
  finish(how: { isSilent: boolean }): Promise<Recognized>
  /** Nobody wants the words any more. */
  abandon(): void
}
