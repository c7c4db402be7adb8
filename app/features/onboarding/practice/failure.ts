import { GENERIC_ERROR_MESSAGE, toUserMessage } from '../../../api/errors'

/**
 * Explains to the user why a take failed. A service that refuses was reached, though its error may read like a lost
 * connection.
 */
export const explainFailure = (error: string): string =>
  /\bHTTP \d{3}\b/.test(error) ? GENERIC_ERROR_MESSAGE : toUserMessage(new Error(error), error)
