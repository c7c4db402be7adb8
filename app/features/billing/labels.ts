const capitalised = (text: string): string => text.replace(/\b\w/g, (letter) => letter.toUpperCase())

const packLabels: Record<string, string> = {
  starter: 'Starter pack',
  starter_49: 'Starter pack',
  growth: 'Growth pack',
  growth_99: 'Growth pack',
  pro: 'Pro pack',
  pro_199: 'Pro pack',
}

/** Names what was bought, by the code of its pack. */
export function formatBillingPlanLabel(planCode: string | null | undefined): string {
  const code = planCode?.trim().toLowerCase() ?? ''
  const words = code.replace(/[_\-\s]+/g, ' ').trim()
  return (Object.hasOwn(packLabels, code) && packLabels[code]) || capitalised(words) || 'Top-up'
}
