// What the auth client reports when a request of its own fails.

import { asRecord, textOrEmpty } from '../../../shared/backend/read'

const text = (value: unknown): string => textOrEmpty(value).trim()

interface AuthPushError {
  message: string
  path: string
  code: string
  status: number | undefined
  /** The error can be passed over: it has changed nothing for the user. */
  ignorable: boolean
  /** The error only says that the session is over, which is no fault. */
  expected: boolean
}

function normalizeAuthErrorMessage(message: string): string {
  return message && message.toLowerCase() !== 'unknown error' ? message : 'Authentication error'
}

export function readAuthPushError(context: unknown): AuthPushError {
  const outer = asRecord(context)
  const error = outer && 'error' in outer ? outer.error : context
  const record = asRecord(error)
  const body = asRecord(record?.body)
  const said = text(record?.message) || text(body?.message)
  const code = text(record?.code) || text(body?.code)
  const status = [record?.status, record?.statusCode, body?.status].find(
    (value) => typeof value === 'number',
  ) as number | undefined
  const path = text(outer?.path)
  const message = normalizeAuthErrorMessage(said)
  const lower = said.toLowerCase()
  return {
    message,
    path,
    code,
    status,
    ignorable: status === 400 && message.toLowerCase() === 'no fields to update',
    expected:
      status === 401 ||
      ['SESSION_EXPIRED', 'INVALID_TOKEN', 'UNAUTHORIZED'].includes(code.toUpperCase()) ||
      lower === 'authentication error' ||
      (path !== '' && (lower.includes('session expired') || lower.includes('invalid token'))),
  }
}

/** Whether the e-mail address is verified: the first boolean among the places where the answer may hold it. */
export function extractEmailVerified(payload: unknown): boolean {
  const record = asRecord(payload)
  const user = asRecord(record?.user)
  const flags = [record?.emailVerified, record?.email_verified, user?.emailVerified, user?.email_verified]
  return flags.find((flag) => typeof flag === 'boolean') === true
}
