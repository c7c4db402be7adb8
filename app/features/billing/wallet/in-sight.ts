/** Whether the wallet's balance can be seen: the page may be scrolled, or lie behind a dialog. */
export function isWalletInSight(): boolean {
  const balance = document.querySelector('[data-wallet-balance]')
  if (!balance) return false
  const { x, y, width, height } = balance.getBoundingClientRect()
  return balance.contains(document.elementFromPoint(x + width / 2, y + height / 2))
}
