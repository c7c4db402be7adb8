const PHRASES = [
  'reached the weekly limit',
  'weekly limit',
  'weekly allowance',
  'free credits for this week',
  'purchase credits',
  'add more credits',
  'enough credits',
  'out of credits',
]

/** Whether an error text says that the account's credits don't allow what was asked. */
export function isCreditsBlockMessage(message: string): boolean {
  const text = message.toLowerCase()
  return PHRASES.some((phrase) => text.includes(phrase))
}
