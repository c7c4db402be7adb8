/** Whether an address belongs to the makers, whose own use is told apart from that of others. */
export function isInternalEmail(email: string | null | undefined, domains: readonly string[]): boolean {
  const domain = email?.trim().toLowerCase().split('@')[1]
  return domain !== undefined && domains.includes(domain)
}
