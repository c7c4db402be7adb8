/** Analytics get an error with a message, whatever was thrown. */
export function normalizeError(thrown: unknown): Error {
  if (thrown instanceof Error) return thrown
  return new Error((typeof thrown === 'string' && thrown.trim()) || 'Unknown error')
}
