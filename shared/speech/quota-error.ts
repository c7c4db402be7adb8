interface Quota {
  used: number
  limit: number
  plan: string
  message: string
  resetsAt: string | null
}

/** The account may not dictate in Pro for now. */
export class QuotaExceededError extends Error {
  override name = 'QuotaExceededError'
  constructor(readonly quota: Quota) {
    super(quota.message)
  }
}
