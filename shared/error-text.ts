/** What a thrown value says, for logs and results. Users are told something else. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error))
