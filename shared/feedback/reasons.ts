/** What can be wrong with a take, in the order in which it is offered. */
export const FEEDBACK_REASONS = [
  { slug: 'transcription_incorrect', label: 'Transcription' },
  { slug: 'punctuation_formatting', label: 'Punctuation' },
  { slug: 'changed_meaning', label: 'Meaning' },
  { slug: 'language_accent', label: 'Language' },
  { slug: 'too_slow', label: 'Too slow' },
  { slug: 'shortcut_not_working', label: 'Shortcut' },
  { slug: 'microphone_permission', label: 'Microphone' },
  { slug: 'app_bug', label: 'App bug' },
  { slug: 'something_else', label: 'Other' },
] as const
