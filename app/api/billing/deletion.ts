// Deleting an account, and getting it back. None of these calls rejects: what went wrong is in the result.

import { asRecord, type Fields, finiteOrNull, readBody, textOrEmpty } from '../../../shared/backend/read'
import type { ApiFetch } from '../../../shared/backend/request'
import { getData } from '../account/clients'
import { postJson } from '../post'

const RESTORE_CODE_RESEND_SECONDS = 180
const UNREACHABLE_MESSAGE = "Couldn't reach Wembrix. Check your connection and try again."

export interface DeleteAccountResult {
  ok: boolean
  /** The HTTP status; 0 when no answer arrived. */
  status: number
  /**
   * Why the deletion was refused: "FORFEITURE_ACK_REQUIRED", "OUTSTANDING_DEBT", "SOLE_ORG_OWNER" or
   * "ALREADY_PENDING". Any other refusal is told by its message.
   */
  code?: string
  message?: string
  data: Fields | null
}

export interface DeletionCycleInfo {
  /** An account can be restored only so often: the next deletion can't be undone. */
  nextDeletionFinal?: boolean
  deletionCycleCount?: number
  maxCycles?: number
}

interface RestoreCodeRequestResult {
  ok: boolean
  retryAfterSec: number
  message?: string
}

interface RestoreConfirmResult {
  ok: boolean
  code?: string
  message?: string
}

const reasons = ({ code, message }: Fields) => ({
  code: textOrEmpty(code) || undefined,
  message: textOrEmpty(message) || undefined,
})

export async function deleteAccount(
  apiFetch: ApiFetch,
  acknowledgeForfeiture: boolean,
): Promise<DeleteAccountResult> {
  try {
    const response = await postJson(apiFetch, '/account/delete', { acknowledgeForfeiture })
    const body = await readBody(response)
    return { ok: response.ok, status: response.status, ...reasons(body), data: asRecord(body.data) }
  } catch {
    return { ok: false, status: 0, message: UNREACHABLE_MESSAGE, data: null }
  }
}

/** Whether the account may have been deleted or not, for all that is known. */
export const isUnclear = ({ status }: DeleteAccountResult): boolean => status === 0 || status >= 500

/**
 * Finds out what became of a request whose answer does not tell, or was lost with the session that ended with the
 * account. The next request is refused when that one was done. `openFetch` needs no session.
 */
export async function settleDeletion(
  openFetch: ApiFetch,
  email: string,
  result: DeleteAccountResult,
  wasUnclear = false,
): Promise<DeleteAccountResult> {
  const isDoneAlready = wasUnclear && result.code === 'ALREADY_PENDING'
  if (!isUnclear(result) && !isDoneAlready) return result
  const data = await getDeletionStatus(openFetch, email)
  return data?.pending === true ? { ok: true, status: 200, data } : result
}

export const getDeletionCycleInfo = (apiFetch: ApiFetch): Promise<DeletionCycleInfo | null> =>
  getData(apiFetch, '/account/deletion-info').catch(() => null)

export const getDeletionStatus = (apiFetch: ApiFetch, email: string): Promise<Fields | null> =>
  getData(apiFetch, `/account/deletion-status?email=${encodeURIComponent(email.trim())}`).catch(() => null)

export async function requestRestoreCode(
  apiFetch: ApiFetch,
  email: string,
): Promise<RestoreCodeRequestResult> {
  try {
    const response = await postJson(apiFetch, '/account/restore/request', { email: email.trim() })
    const body = await readBody(response)
    const wait = finiteOrNull(asRecord(body.data)?.retryAfterSec) ?? 0
    return {
      ok: response.ok,
      retryAfterSec: wait > 0 ? Math.ceil(wait) : RESTORE_CODE_RESEND_SECONDS,
      message: reasons(body).message,
    }
  } catch {
    return { ok: false, retryAfterSec: RESTORE_CODE_RESEND_SECONDS }
  }
}

export async function confirmRestore(
  apiFetch: ApiFetch,
  email: string,
  code: string,
): Promise<RestoreConfirmResult> {
  try {
    const body = { email: email.trim(), otp: code.trim() }
    const response = await postJson(apiFetch, '/account/restore/confirm', body)
    return { ok: response.ok, ...reasons(await readBody(response)) }
  } catch {
    return { ok: false, message: UNREACHABLE_MESSAGE }
  }
}
