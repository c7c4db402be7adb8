import type { RescuePort } from '../../runtime/ports'
import type { RescueStore } from './store'

/** The store as a take uses it. A recording is written, or has failed to be, before `save` gives its promise. */
export const toControllerRescueStore = (store: RescueStore): RescuePort => ({
  async save(input) {
    try {
      return store.save(input) ? 'saved' : 'nothing_to_save'
    } catch {
      return 'failed'
    }
  },
  async deleteByTranscriptionUid(uid) {
    store.delete(uid)
  },
  markInFlight: store.markInFlight,
  clearInFlight: store.clearInFlight,
  clearInFlightAfterRefresh: store.clearInFlightAfterRefresh,
})
