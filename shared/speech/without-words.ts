/** Two seconds: after a longer take without words, the microphone is suspected. */
const LONG_ENOUGH_SAMPLES = 2 * 16_000
export const NOTHING_HEARD = 'No speech detected. Check your microphone.'

/** What people are told when there were no words in what they said. */
export const explainNoWords = ({ length }: Int16Array): string =>
  length < LONG_ENOUGH_SAMPLES ? 'That was too short to shape. Try saying a little more.' : NOTHING_HEARD
