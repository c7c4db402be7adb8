import { extractHasOnboarded, normalizeAccountInfo } from '../../../shared/account/info'

/** What the dictation runtime needs to know of the account. */
export interface RuntimeAccount {
  userUid: string
  email: string
  hasOnboarded: boolean
  defaultToneId: string | null
  sttModel: string
  saveAudio: boolean
  bubbleWidgtTooltip: string | null
  activeConfirmIntervalMinutes: number | null
  ratingPromptActions: Record<string, string> | null
}

export function toRuntimeAccount(raw: unknown): RuntimeAccount | null {
  const info = normalizeAccountInfo(raw)
  if (!info) return null
  const { user, data } = info
  return {
    userUid: user.id,
    email: user.email,
    hasOnboarded: extractHasOnboarded(raw) ?? true,
    defaultToneId: data.defaultTone?.trim() || null,
    sttModel: data.sttModel?.trim() ?? '',
    saveAudio: data.saveAudio,
    bubbleWidgtTooltip: data.bubbleWidgtTooltip ?? null,
    activeConfirmIntervalMinutes: data.activeConfirmIntervalMinutes ?? null,
    ratingPromptActions: data.ratingPromptActions ?? null,
  }
}

/** The account as it will read once the backend has taken the patch. */
export function applyAccountPatch(account: RuntimeAccount, patch: Record<string, unknown>): RuntimeAccount {
  const next = { ...account }
  if (typeof patch.sttModel === 'string') next.sttModel = patch.sttModel.trim()
  if (typeof patch.defaultTone === 'string') next.defaultToneId = patch.defaultTone.trim() || null
  if (typeof patch.bubbleWidgtTooltip === 'string') next.bubbleWidgtTooltip = patch.bubbleWidgtTooltip
  if (typeof patch.saveAudio === 'boolean') next.saveAudio = patch.saveAudio
  if (typeof patch.has_onboarded === 'boolean') next.hasOnboarded = patch.has_onboarded
  if (typeof patch.activeConfirmIntervalMinutes === 'number') {
    next.activeConfirmIntervalMinutes = patch.activeConfirmIntervalMinutes
  }
  return next
}

/** Takes back what the patch had changed and keeps what a reload brought meanwhile. */
export function rollBackAccountPatch(
  current: RuntimeAccount,
  before: RuntimeAccount,
  patch: Record<string, unknown>,
): RuntimeAccount {
  const optimistic = applyAccountPatch(before, patch)
  const changed = (Object.keys(before) as (keyof RuntimeAccount)[]).filter(
    (field) => optimistic[field] !== before[field],
  )
  return { ...current, ...Object.fromEntries(changed.map((field) => [field, before[field]])) }
}
