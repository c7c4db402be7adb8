import type { Methods } from '../methods'

export const dictationApi = ({ request, listener }: Methods) => ({
  start: request('dictation:start', 1),
  stop: request('dictation:stop', 0),
  cancel: request('dictation:cancel', 0),
  reset: request('dictation:reset', 0),
  prepare: request('dictation:prepare', 1),
  getCapturedAudio: request('dictation:get-captured-audio', 0),
  releaseCapturedAudio: request('dictation:release-captured-audio', 0),
  onState: listener('dictation:state'),
})

export const dictationRuntimeApi = ({ request, listener }: Methods) => ({
  hostReady: request('dictation-runtime:host-ready', 0),
  hostGone: request('dictation-runtime:host-gone', 0),
  setOnboardingHold: request('dictation-runtime:set-onboarding-hold', 1),
  setTourState: request('dictation-runtime:set-tour-state', 1),
  showWidgetToast: request('dictation-runtime:show-widget-toast', 1),
  showWidgetActionCard: request('dictation-runtime:show-widget-action-card', 1),
  notifyDataChanged: request('dictation-runtime:notify-data-changed', 1),
  applyCreditDeduction: request('dictation-runtime:apply-credit-deduction', 1),
  setPreferredAudioInput: request('dictation-runtime:set-preferred-audio-input', 1),
  migrateCreditsNudgeLatches: request('dictation-runtime:migrate-credits-nudge-latches', 1),
  devShowCreditsCard: request('dictation-runtime:dev-show-credits-card', 1),
  onStatus: listener('dictation-runtime:status'),
  onCreditBalance: listener('dictation-runtime:credit-balance'),
  onEvent: listener('dictation-runtime:event'),
})

export const dictionaryCorrectionApi = ({ listener }: Methods) => ({
  onPasteEdited: listener('dictionary-correction:paste-edited'),
  onOwnWindowPaste: listener('dictionary-correction:own-window-paste'),
})

export const rescueStoreApi = ({ request }: Methods) => ({
  save: request('rescue-store:save', 1),
  list: request('rescue-store:list', 0),
  get: request('rescue-store:get', 1),
  remove: request('rescue-store:delete', 1),
  clear: request('rescue-store:clear', 0),
  purgeLegacyIndexedDb: request('rescue-store:purge-legacy-indexeddb', 0),
  purgeSilent: request('rescue-store:purge-silent', 0),
  importRecording: request('rescue-store:import', 1),
})
