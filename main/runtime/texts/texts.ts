// What the widget says, in its own words. A toast ends with a full stop, a card's title has none. What the set-up says as
// well, of a take without words, stands in shared/speech/without-words.ts.

export const TRANSCRIPTION_TIMEOUT_TOAST = 'That took too long. Please try again.'
export const ORIGINAL_TRANSCRIPT_INSERTED_TOAST =
  "Couldn't apply the style, so your words went in as you said them."
export const STYLE_FAILED_FOOTER = "Couldn't apply the style. Please try again."
export const STYLE_REFUSED_FOOTER = "Couldn't apply the style. You're out of talk time."
export const TAKE_NOT_SAVED_TOAST = "Wembrix couldn't finish that take. Please try again."
export const GENERIC_FAILURE_TOAST = "Wembrix couldn't finish that. Please try again."
export const INSERT_FAILED_TOAST = "Wembrix couldn't insert your text. Open History to copy it."
export const INSERT_FAILED_FALLBACK_TOAST =
  "Your text is ready, but Wembrix couldn't insert it. Open History to copy it."
export const MIC_ACCESS_OFF_TOAST =
  'Microphone access is off. Turn it on in System Settings → Privacy & Security → Microphone.'
export const SELECT_TEXT_SHORTCUT_TOAST = 'Select some text first, then press your shortcut.'
export const SELECT_TEXT_STYLE_TOAST = 'Select some text first, then choose a style.'
export const FINISH_BEFORE_SWITCHING_TOAST = 'Finish or cancel this dictation before switching modes.'
export const PRO_NEEDS_CREDITS_FALLBACK_TOAST = 'Pro needs credits. Top up to switch.'
export const FEEDBACK_THANKS_TOAST = 'Thanks for your feedback'
export const WEEKLY_LIMIT_REACHED_TOAST = "You've used your free credits for this week."

export const INTERNET_CONNECTION_REQUIRED_TOAST = "You're offline"
export const INTERNET_CONNECTION_REQUIRED_FOOTER =
  'Reconnect and try again. In Basic, your words go to History until then.'
export const OFFLINE_RECOVERY_TOAST = 'Saved to History'
export const OFFLINE_RECOVERY_FOOTER =
  "Wembrix couldn't reach the internet. Your recording is saved on this computer."
export const STT_INCOMPLETE_RECOVERY_FOOTER =
  "The transcription service didn't respond in time. Your recording is saved on this computer."
export const REJECTED_RECOVERY_FOOTER =
  "Wembrix couldn't finish that. Your recording is saved on this computer."
export const MICROPHONE_LOST_RECOVERY_FOOTER =
  'Your microphone disconnected. Your recording is saved on this computer.'
export const ACTIVE_CONFIRM_TOAST = 'Still dictating?'
export const ACTIVE_CONFIRM_FOOTER = 'Wembrix is still listening.'

export const LOW_CREDITS_TOAST = 'Talk time running low'
export const ALMOST_OUT_CREDITS_TOAST = "You're almost out of Pro talk time"
export const LOW_CREDITS_FOOTER = 'Top up to keep dictating in Pro.'
export const OUT_OF_CREDITS_TOAST = 'Out of talk time'
export const OUT_OF_CREDITS_FOOTER = 'Dictation paused.'
export const OUT_OF_CREDITS_NOTE = 'Your current dictation is saved.'
export const NEGATIVE_CREDITS_TOAST = 'Negative balance'
export const NEGATIVE_CREDITS_NOTE = 'Your current dictation is saved.'
export const OUT_OF_FREE_CREDITS_TOAST = "You're now using\nPro talk time"
export const OUT_OF_FREE_CREDITS_FOOTER =
  'Your free weekly time is\nspent. Basic now uses\nPro talk time at 1×.'
export const SWITCHED_TO_EVERYDAY_TOAST = 'Switched to\nBasic Mode'
export const SWITCHED_TO_EVERYDAY_FOOTER =
  "You're out of Pro talk time. Keep dictating in Basic, or top up to get Pro back."
