// A model that writes can get lost, and then says the same again and again: "0-0-0-0-0-…".

/** So many pieces come again at the end, one after the other; 0 where none do. */
export function circleAtEnd(pieces: readonly number[]): number {
  for (let length = 1; length <= 12; length++) {
    const repeated = length * (length < 3 ? 5 : 2)
    const from = pieces.length - repeated
    if (from >= length && pieces.slice(from).every((piece, at) => piece === pieces[from + at - length]))
      return length
  }
  return 0
}

/** Goes round only once. */
export function withoutCircle(pieces: readonly number[]): number[] {
  const length = circleAtEnd(pieces)
  if (length === 0) return [...pieces]
  return pieces.slice(0, pieces.findLastIndex((piece, at) => piece !== pieces[at - length]) + 1)
}
