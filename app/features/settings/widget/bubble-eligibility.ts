import type { fetchBubbleWidgetFlag } from '../../../api/account/flags'

export type BubbleFlag = Awaited<ReturnType<typeof fetchBubbleWidgetFlag>>

/**
 * Whether somebody may have the bubble that the widget shows above selected text. Null when the flag that decides it
 * could not be read.
 */
export function isBubbleAllowed(flag: BubbleFlag | undefined, email: string | undefined): boolean | null {
  if (!flag) return null
  if (!flag.enabled) return false
  const domains = flag.domains.map((domain) => domain.trim().toLowerCase()).filter(Boolean)
  if (domains.length === 0) return true
  if (email === undefined) return null
  return domains.includes(email.split('@')[1]?.trim().toLowerCase() ?? '')
}
