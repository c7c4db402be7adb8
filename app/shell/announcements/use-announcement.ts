/*
 * Fetches the announcement and decides whether it is still to be shown. Two ids can hide it: one
 * in storage, which outlives the page, and one in state, which is gone after a reload.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { settings, staticContentUrl } from '../../../shared/build-settings'
import { MINUTE_MS } from '../../../shared/durations'
import { recall, remember } from '../../storage'
import { shellKeys } from '../keys'
import { fetchAnnouncement } from './announcement'

const ANNOUNCEMENT_DISMISSED_KEY = 'wembrix:announcement-dismissed'
const FRESH_MS = 15 * MINUTE_MS

/** The announcement to show, if any, and the ways in which it ends. */
export function useAnnouncement() {
  const { data } = useQuery({
    queryKey: shellKeys.announcement,
    queryFn: () => fetchAnnouncement(staticContentUrl('/content/announcement.json')),
    enabled: settings.staticContentUrl.trim() !== '',
    staleTime: FRESH_MS,
  })
  const [dismissedId, setDismissedId] = useState(() => recall(ANNOUNCEMENT_DISMISSED_KEY))
  const [closedId, setClosedId] = useState<string | null>(null)

  // The stored id has no force over a persistent announcement, so that one returns after a reload.
  // A new id shows in any case.
  const isRetired = data && !data.persistent && data.id === dismissedId
  const announcement = data && !isRetired && data.id !== closedId ? data : null

  function retire(): void {
    if (!data) return
    remember(ANNOUNCEMENT_DISMISSED_KEY, data.id)
    setDismissedId(data.id)
  }
  const close = () => setClosedId(data?.id ?? null)
  return {
    announcement,
    dismiss(): void {
      close()
      if (!data?.persistent) retire()
    },
    dismissForever(): void {
      close()
      // Stores the id of a persistent one too; it takes effect if the file later drops the flag
      // but keeps the id.
      retire()
    },
    retireWithoutClosing: retire,
  }
}
