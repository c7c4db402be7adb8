import { WEEKLY_LIMIT_REACHED_TOAST } from './texts'

export function hasWeeklyLimitReachedFromPayload(reply: { data?: unknown; message?: unknown }): boolean {
  const { weeklyLimit, weeklyUsed } = (reply.data ?? {}) as { weeklyLimit?: unknown; weeklyUsed?: unknown }
  if (typeof weeklyLimit === 'number' || typeof weeklyUsed === 'number') return true
  return typeof reply.message === 'string' && /weekly (allowance|limit)/i.test(reply.message)
}

/** For an engine error that means a spent allowance; null for any other. */
export function buildQuotaToastFromRuntimeError(error: string | null | undefined): string | null {
  const text = error?.trim().toLowerCase() ?? ''
  const isQuota =
    /insufficient weekly allowance|weekly limit|http 402|status 402/.test(text) ||
    text === '402' ||
    (text.includes('402') && /soniox|quota/.test(text))
  return isQuota ? WEEKLY_LIMIT_REACHED_TOAST : null
}
