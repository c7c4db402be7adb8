// Failures as short sentences. Raw error texts are never shown.

import { isNetworkFailureError } from '../../shared/backend/network-failure'
import { isCreditsBlockMessage } from '../../shared/credits/block-message'
import { isNavigatorOffline, isRequestTimeoutError } from './connectivity'

/** Its message is written for the user and shown unchanged. */
export class UserFacingError extends Error {
  override name = 'UserFacingError'
}

const OFFLINE_ERROR_MESSAGE = "You're offline. Reconnect to the internet and try again."
const UNREACHABLE_ERROR_MESSAGE = "Wembrix can't be reached right now. Please try again in a moment."
export const TIMEOUT_ERROR_MESSAGE = 'That took too long to respond. Please try again.'
export const CREDITS_ERROR_MESSAGE =
  "You're out of credits. Top up to keep using Pro, or switch to Basic and keep dictating for free."
export const PROMPT_REFINE_CREDITS_MESSAGE =
  'You’ve used all your available credits. Please add more credits to continue.'
export const GENERIC_ERROR_MESSAGE = "Wembrix couldn't complete that. Please try again."

export const isLikelyOfflineError = (error: unknown): boolean =>
  isNavigatorOffline() || isNetworkFailureError(error)

/** Says why a request got no answer: reconnecting helps only somebody who has no connection. */
export const getOfflineMessage = (): string =>
  isNavigatorOffline() ? OFFLINE_ERROR_MESSAGE : UNREACHABLE_ERROR_MESSAGE

export function toUserMessage(error: unknown, fallback = GENERIC_ERROR_MESSAGE): string {
  if (error instanceof UserFacingError && error.message.trim()) return error.message
  if (isLikelyOfflineError(error)) return getOfflineMessage()
  if (isRequestTimeoutError(error)) return TIMEOUT_ERROR_MESSAGE
  if (error instanceof Error && isCreditsBlockMessage(error.message)) return CREDITS_ERROR_MESSAGE
  return fallback
}
