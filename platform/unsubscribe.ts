/** Removes the listener that it came with; a second call does nothing. */
export type Unsubscribe = () => void
