import type { RuntimeLog } from '../../shared/log'
import type { RescueStore } from '../persistence/rescue/store'
import type { RescuePort } from './ports'

/**
 * The store as a take uses it: nothing here rejects. A recording is written, or has failed to be, before `save` gives
 * its promise.
 */
export const toControllerRescueStore = (store: RescueStore, log: RuntimeLog): RescuePort => ({
  async save(input) {
    try {
      const recording = store.save(input)
      if (!recording) return 'nothing_to_save'
      return store.isOnDisk(recording.id) ? 'saved' : 'failed'
    } catch (error) {
      log('warn', '[soniox-rescue] failed to persist captured audio', { message: String(error) })
      return 'failed'
    }
  },
  async deleteByTranscriptionUid(uid) {
    try {
      store.delete(uid)
    } catch (error) {
      log('warn', '[soniox-rescue] failed to clear persisted audio after success', { message: String(error) })
    }
  },
  has: store.has,
  follow: store.follow,
  markInFlight: store.markInFlight,
  clearInFlight: store.clearInFlight,
  clearInFlightAfterRefresh: store.clearInFlightAfterRefresh,
})
