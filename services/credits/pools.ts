import type { Price } from './prices'

export interface Pools {
  daily: number
  trial: number
  paid: number
}

export const walletOf = (pools: Pools): number => pools.trial + pools.paid

export const canPay = (pools: Pools, dailyFirst: boolean): boolean =>
  walletOf(pools) > 0 || (dailyFirst && pools.daily > 0)

/**
 * Takes the price from the daily pool (where it may), then from trial, then from paid credits. What none of
 * them covers is given away, so that a last sentence is never lost to a few missing credits.
 */
export function spend(pools: Pools, price: Price): Pools {
  let open = price.credits
  const take = (available: number): number => {
    const taken = Math.min(open, Math.max(0, available))
    open -= taken
    return available - taken
  }
  const daily = price.dailyFirst ? take(pools.daily) : pools.daily
  const trial = take(pools.trial)
  return { daily, trial, paid: take(pools.paid) }
}
