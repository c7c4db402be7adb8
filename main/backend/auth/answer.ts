export interface AuthError {
  status: number
  message?: string
  code?: string
}

/** What the auth service answered: `data` for a success, `error` for a refusal. */
export type AuthAnswer<T> = { data: T | null; error: null } | { data: null; error: AuthError }
