import type { DBFieldAttribute } from '@better-auth/core/db'

const optional = (type: DBFieldAttribute['type']): DBFieldAttribute => ({ type, required: false })

/**
 * Every account field that the application reads or writes. The auth library drops undeclared fields without
 * a word and still reports success, so a setting missing here would "save" and vanish.
 */
export const userFields: Record<string, DBFieldAttribute> = {
  firstName: optional('string'),
  lastName: optional('string'),
  plan: { type: 'string', required: false, defaultValue: 'free', input: false },
  has_onboarded: { type: 'boolean', required: false, defaultValue: false },
  defaultTone: optional('string'),
  sttModel: optional('string'),
  llmModel: optional('string'),
  outputLanguage: optional('string'),
  useOneKeyForBoth: optional('boolean'),
  talkShortcut: optional('json'),
  dictationShortcut: optional('json'),
  saveTranscriptionHistory: optional('boolean'),
  saveAudio: optional('boolean'),
  activeConfirmIntervalMinutes: optional('number'),
  timezone: optional('string'),
  appVersion: optional('string'),
  // The window writes its version under both names, and SQLite does not tell columns of these two names apart.
  AppVersion: { type: 'string', required: false, fieldName: 'legacyAppVersion' },
  about_yourself: optional('string'),
  persona: optional('string'),
  company_name: optional('string'),
  designation: optional('string'),
  age: optional('number'),
  social_links: optional('string[]'),
  referralChannel: optional('string'),
  bubbleWidgtTooltip: optional('string'),
  ratings: { type: 'json', required: false, input: false },
}
