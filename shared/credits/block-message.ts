const CREDITS_BLOCK_PHRASES = [
  'reached the weekly limit',
  'weekly limit',
  'weekly allowance',
  'free credits for this week',
  'purchase credits',
  'add more credits',
  'enough credits',
  'out of credits',
]

/** Whether an error's text says that the account has run out of credits. */
export function isCreditsBlockMessage(message: string): boolean {
  const text = message.toLowerCase()
  return CREDITS_BLOCK_PHRASES.some((phrase) => text.includes(phrase))
}
