export interface Pack {
  planCode: string
  label: string
  credits: number
  /** In hundredths of a rupee. */
  amount: number
}

/** What is for sale. Prices and credits are always taken from here, never from a request. */
export const packs: Pack[] = [
  { planCode: 'starter', label: 'Starter pack', credits: 5_000, amount: 4_900 },
  { planCode: 'growth', label: 'Growth pack', credits: 12_000, amount: 9_900 },
  { planCode: 'pro', label: 'Pro pack', credits: 30_000, amount: 19_900 },
]

export const packOf = (planCode: string): Pack | undefined => packs.find((pack) => pack.planCode === planCode)

export const rupees = (paise: number): string =>
  `₹${(paise / 100).toLocaleString('en-IN', { minimumFractionDigits: paise % 100 === 0 ? 0 : 2 })}`
