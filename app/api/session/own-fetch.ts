import type { ApiFetch } from '../../../shared/backend/request'
import { shareEqualWrites } from '../equal-writes'
import { UserFacingError } from '../errors'
import { apiFetch } from '../transport'

/**
 * The way to the backend in one person's name. Work that outlives their session ends with its next request: it would
 * be made in the name of whoever has signed in since, or bring them what is not theirs.
 */
export function createOwnFetch(isSignedIn: () => boolean): ApiFetch {
  const send = shareEqualWrites(apiFetch)
  function check(): void {
    if (!isSignedIn()) throw new UserFacingError('You had signed out before this was finished.')
  }
  return async (...request) => {
    check()
    const response = await send(...request)
    check()
    return response
  }
}
