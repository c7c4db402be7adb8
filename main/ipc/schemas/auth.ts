/*
 * Defines the account requests: a fetch carried out by the core, session checks, sign-in, password
 * reset and the handling of newcomers. Requests and responses cross as plain strings and records,
 * so a handler has to read a response's body before it can answer. Account actions report their
 * outcome as data, with `ok` beside an optional message and code.
 */
import * as z from 'zod'
import { command, noArgs, nothing } from './channel'

const authFetchRequestSchema = z.object({
  method: z.string().optional(),
  headers: z.record(z.string(), z.string()).optional(),
  body: z.string().optional(),
  /** Raw bytes, sent instead of `body`. */
  binaryBodyBase64: z.string().optional(),
})
export type AuthFetchRequest = z.output<typeof authFetchRequestSchema>

const authFetchResponseSchema = z.object({
  ok: z.boolean(),
  status: z.number(),
  statusText: z.string(),
  headers: z.record(z.string(), z.string()),
  body: z.string(),
})
export type AuthFetchResponse = z.output<typeof authFetchResponseSchema>

/** "unknown": the server was out of reach, so the stored session may still be good. */
const authSessionStatusSchema = z.enum(['valid', 'invalid', 'unknown'])

const authResultSchema = z.object({
  ok: z.boolean(),
  message: z.string().optional(),
  code: z.string().optional(),
})
export type AuthResult = z.output<typeof authResultSchema>

/** Somebody who has signed in, and whom the window has not let in yet. */
const newcomerSchema = z.object({ id: z.string(), email: z.string().nullable() })
export type Newcomer = z.output<typeof newcomerSchema>

/**
 * A malformed email or an empty second string in `auth-sign-in-email` fails the argument check, so
 * the caller gets a rejected promise and not an `ok: false` result.
 */
export const authIpcSchema = {
  'auth-fetch': {
    args: z.tuple([z.string(), authFetchRequestSchema.optional()]),
    return: authFetchResponseSchema,
  },
  'auth-session-status': { args: noArgs, return: authSessionStatusSchema },
  'auth-sign-out': command,
  'auth-sign-in-email': { args: z.tuple([z.email(), z.string().min(1)]), return: authResultSchema },
  'auth-request-password-reset': { args: z.tuple([z.email(), z.url().optional()]), return: authResultSchema },
  'auth-newcomer-get': { args: noArgs, return: newcomerSchema.nullable() },
  'auth-newcomer-answer': { args: z.tuple([z.string(), z.boolean()]), return: nothing },
  'auth-update-user': { args: z.tuple([z.record(z.string(), z.unknown())]), return: authResultSchema },
}
