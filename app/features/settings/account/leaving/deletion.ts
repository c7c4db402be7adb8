// How the deletion of an account goes on after each answer, and how to say so.

import { finiteOrNull, textOrNull } from '../../../../../shared/backend/read'
import { formatBalance, formatCreditsAsTalkTime } from '../../../../../shared/credits/talk-time'
import type { DeleteAccountResult, DeletionCycleInfo } from '../../../../api/billing/deletion'

export type Phase =
  | { name: 'confirm' }
  /** Paid talk time is left, and the person has to agree that it will be lost. */
  | { name: 'forfeit'; creditBalance: number | null }
  | { name: 'blocked'; message: string }
  | { name: 'done'; scheduledAt: string | null; isRestorable: boolean }

/** The refusals that have a meaning of their own, as analytics name them. */
export const REFUSALS: Record<string, string> = {
  FORFEITURE_ACK_REQUIRED: 'forfeiture_ack_required',
  OUTSTANDING_DEBT: 'outstanding_debt',
  SOLE_ORG_OWNER: 'sole_org_owner',
  ALREADY_PENDING: 'already_pending',
}

/** What the dialog shows after an answer of the backend; null when it stays as it is. */
export function phaseAfter({ ok, code, data }: DeleteAccountResult): Phase | null {
  if (ok) {
    const scheduledAt = textOrNull(data?.scheduledDeletionAt)
    return { name: 'done', scheduledAt, isRestorable: data?.restorable !== false }
  }
  switch (code) {
    case 'FORFEITURE_ACK_REQUIRED':
      return { name: 'forfeit', creditBalance: finiteOrNull(data?.creditBalance) }
    case 'OUTSTANDING_DEBT': {
      const debt = finiteOrNull(data?.outstandingDebt)
      const amount = debt ? ` of ${formatCreditsAsTalkTime(debt, 'pro')} talk time` : ''
      return {
        name: 'blocked',
        message: `Your account has an outstanding negative balance${amount}. Settle it before deleting your account - contact support if you need help.`,
      }
    }
    case 'SOLE_ORG_OWNER':
      return {
        name: 'blocked',
        message:
          'You are the only owner of an organization that still has members. Transfer ownership first, then delete your account.',
      }
    case 'ALREADY_PENDING':
      return { name: 'blocked', message: 'This account is already scheduled for deletion.' }
    default:
      return null
  }
}

/** Says whether the account can be restored, and promises it only where that is known. */
export function describeEnd(cycle: DeletionCycleInfo | null | undefined): string {
  if (cycle?.nextDeletionFinal === true) {
    return ' You have already deleted and restored this account before - this deletion is FINAL and cannot be undone or restored.'
  }
  const end = ' Your account is deactivated now and permanently deleted after 30 days'
  return cycle ? `${end} - you can restore it within that window by signing in again.` : `${end}.`
}

export const describeBalance = (creditBalance: number | null): string =>
  creditBalance === null
    ? 'Your account still holds talk time.'
    : `Your account holds ${formatBalance(creditBalance, 'pro')} of talk time.`

export function describeDone({ scheduledAt, isRestorable }: Phase & { name: 'done' }): string {
  if (!isRestorable) {
    return 'Your account is deactivated and will be permanently deleted after the grace period. This deletion is final and cannot be restored. You will now be signed out.'
  }
  const date = scheduledAt ? new Date(scheduledAt) : null
  const deadline =
    date && !Number.isNaN(date.getTime())
      ? `on ${date.toLocaleDateString(undefined, { year: 'numeric', month: 'long', day: 'numeric' })}`
      : 'in 30 days'
  return `Your account is deactivated and will be permanently deleted ${deadline}. Changed your mind? Sign in before then and follow the restore prompt. You will now be signed out.`
}
