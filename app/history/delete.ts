import { useMutation, useMutationState } from '@tanstack/react-query'
import { useMemo } from 'react'
import { type ApiFetch, buildHeaders } from '../../shared/backend/request'
import { backendUrl, settings } from '../../shared/build-settings'
import { errorText } from '../../shared/error-text'
import { deleteSonioxRescueRecordingByTranscriptionUid } from '../api/rescue/client'
import { useAuth } from '../api/session/auth'
import { deleteHistory } from '../api/takes/client'

interface BackendDeleteResult {
  ok: boolean
  /** The HTTP status; 0 when no answer came. */
  status: number
  error?: string
}

/** Deletes a take from the account. One that the backend never had counts as deleted. */
export async function deleteTranscriptionHistoryOnBackend({
  apiFetch,
  uid,
}: {
  apiFetch: ApiFetch
  uid: string
}): Promise<BackendDeleteResult> {
  if (!settings.backendUrl.trim()) return { ok: true, status: 0 }
  const id = uid.trim()
  if (!id) return { ok: false, status: 0, error: 'no_uid' }

  async function request(): Promise<BackendDeleteResult> {
    try {
      const response = await apiFetch(backendUrl(`/transcription/history/${encodeURIComponent(id)}`), {
        method: 'DELETE',
        headers: buildHeaders(),
      })
      const { ok, status } = response
      if (ok || status === 404) return { ok: true, status }
      return { ok: false, status, error: (await response.text().catch(() => '')).slice(0, 200) }
    } catch (error) {
      return { ok: false, status: 0, error: errorText(error) }
    }
  }
  const result = await request()
  // Without a clear answer the take may be gone already. Then the second one says so.
  return result.status === 0 || result.status >= 500 ? request() : result
}

const DELETION = ['history', 'delete']

/** The takes that are being deleted, whichever page has asked for it. */
export function useUidsBeingDeleted(): readonly string[] {
  const deletions = useMutationState({
    filters: { mutationKey: DELETION, status: 'pending' },
    select: ({ state }) => state.variables as string[],
  })
  return useMemo(() => deletions.flat(), [deletions])
}

/**
 * Deletes takes one after the other, each of them everywhere. A take that the backend could not delete stays whole on
 * this device.
 */
export function useDeleteLocalSpeechHistory() {
  const { apiFetch } = useAuth()
  return useMutation({
    mutationKey: DELETION,
    mutationFn: async (uids: string[]): Promise<true> => {
      for (const uid of uids) {
        if (!(await deleteTranscriptionHistoryOnBackend({ apiFetch, uid })).ok) {
          throw new Error('Failed to delete transcription history on the server.')
        }
        await deleteSonioxRescueRecordingByTranscriptionUid(uid)
        await deleteHistory(uid)
      }
      return true
    },
  })
}
