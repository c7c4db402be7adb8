// The backend can demand a newer application than this one.

import { useQuery } from '@tanstack/react-query'
import { asRecord } from '../../../shared/backend/read'
import { buildHeaders } from '../../../shared/backend/request'
import { backendUrl, settings } from '../../../shared/build-settings'
import { MINUTE_MS } from '../../../shared/durations'
import { isSemverLessThan } from '../../../shared/version'
import { useAppVersion } from '../../api/updates/app-version'
import { isWebAddress } from '../../api/web-address'
import { shellKeys } from '../keys'

/**
 * While an answer is fresh, a component that mounts takes it from the cache. That holds for null
 * too, since a failed request resolves to null and doesn't count as an error of the query.
 */
const FRESH_MS = 5 * MINUTE_MS

interface DesktopUpdatePolicy {
  minimumDesktopVersion: string
  downloadUrl: string
  message?: string
}

/**
 * Reads which version the backend demands; null when it demands none or can't be reached. The request carries no
 * session, because the answer is the same for everybody.
 */
async function fetchDesktopUpdatePolicy(): Promise<DesktopUpdatePolicy | null> {
  if (!settings.backendUrl.trim()) return null
  try {
    const response = await fetch(backendUrl('/desktop/update-policy'), { headers: buildHeaders() })
    // A refused request leaves the policy null, so the fields below are undefined and the first
    // check ends it.
    const policy = response.ok ? asRecord(await response.json()) : null
    const { minimumDesktopVersion, downloadUrl, message } = policy ?? {}
    if (typeof minimumDesktopVersion !== 'string' || !minimumDesktopVersion) return null
    // The address is later opened from a button, so a policy without a usable one is dropped as a
    // whole.
    if (typeof downloadUrl !== 'string' || !isWebAddress(downloadUrl)) return null
    if (message !== undefined && typeof message !== 'string') return null
    return { minimumDesktopVersion, downloadUrl, message }
  } catch {
    // A broken connection and a body that isn't JSON both end here.
    return null
  }
}

type BackendUpdateNudge = { show: false } | ({ show: true; currentVersion: string } & DesktopUpdatePolicy)

export function useBackendUpdateNudge(): BackendUpdateNudge {
  const { data: policy } = useQuery({
    queryKey: shellKeys.desktopUpdatePolicy,
    queryFn: fetchDesktopUpdatePolicy,
    enabled: settings.backendUrl.trim() !== '',
    staleTime: FRESH_MS,
  })
  const currentVersion = useAppVersion()
  // The policy is undefined while it loads and null when nothing is demanded; without both
  // versions there is nothing to compare.
  if (!policy || !currentVersion) return { show: false }
  const isTooOld = isSemverLessThan(currentVersion, policy.minimumDesktopVersion)
  return isTooOld ? { show: true, currentVersion, ...policy } : { show: false }
}
