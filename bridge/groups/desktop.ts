import type { Methods } from '../methods'

export const widgetApi = ({ request }: Methods) => ({
  widgetLog: request('widget-log', 1),
  systemPasteText: request('system-paste-text', 1),
  systemPasteReplaceText: request('system-paste-replace-text', 1),
  systemCopySelection: request('system-copy-selection', 0),
})

export const authApi = ({ request, listener }: Methods) => ({
  authFetch: request('auth-fetch', 2),
  /** "unknown": the server was out of reach, so the stored session may still be good. */
  authSessionStatus: request('auth-session-status', 0),
  authSignOut: request('auth-sign-out', 0),
  authSignInEmail: request('auth-sign-in-email', 2),
  authRequestPasswordReset: request('auth-request-password-reset', 2),
  authUpdateUser: request('auth-update-user', 1),
  /** Who has signed in and waits to be let in. */
  getNewcomer: request('auth-newcomer-get', 0),
  onNewcomer: listener('auth-newcomer'),
  answerNewcomer: request('auth-newcomer-answer', 2),
})
