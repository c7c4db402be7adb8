import { useEffect, useState } from 'react'

const CREDITED_NOTICE_MS = 3200

interface BalanceChanges {
  /** The last balance that was shown; null before the first one. */
  balance: number | null
  direction: 'up' | 'down'
  /** The talk time that has just come in. Several rises in quick succession add up. */
  notice: { amount: number; id: number } | null
  rises: number
}

export const UNKNOWN_BALANCE: BalanceChanges = { balance: null, direction: 'up', notice: null, rises: 0 }

export function followBalance(seen: BalanceChanges, balance: number): BalanceChanges {
  if (seen.balance === null) return { ...seen, balance }
  const change = balance - seen.balance
  if (change === 0) return seen
  if (change < 0) return { ...seen, balance, direction: 'down' }
  const id = seen.rises + 1
  const notice = { amount: (seen.notice?.amount ?? 0) + change, id }
  return { balance, direction: 'up', notice, rises: id }
}

/** Follows how the balance changes while it is shown. */
export function useBalanceChanges(balance: number | null): BalanceChanges {
  const [seen, setSeen] = useState(UNKNOWN_BALANCE)
  const current = balance === null ? seen : followBalance(seen, balance)
  if (current !== seen) setSeen(current)

  const noticeId = current.notice?.id
  useEffect(() => {
    if (noticeId === undefined) return
    const timer = setTimeout(() => setSeen((now) => ({ ...now, notice: null })), CREDITED_NOTICE_MS)
    return () => clearTimeout(timer)
  }, [noticeId])
  return current
}
