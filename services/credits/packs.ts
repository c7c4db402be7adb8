/*
 * Lists the credit packs on offer: credits follow from hours of Pro talk at the current rate,
 * while planCode, label and amount are written out by hand.
 */
import { CREDITS_PER_MINUTE } from './prices'

export interface Pack {
  planCode: string
  label: string
  credits: number
  /** In hundredths of a rupee. */
  amount: number
}

const hours = (count: number): number => CREDITS_PER_MINUTE.creditsPerMinute * 60 * count

export const packs: Pack[] = [
  { planCode: 'talk_1h', label: '1 hour', credits: hours(1), amount: 9_900 },
  { planCode: 'talk_5h', label: '5 hours', credits: hours(5), amount: 44_900 },
  { planCode: 'talk_20h', label: '20 hours', credits: hours(20), amount: 149_900 },
]
