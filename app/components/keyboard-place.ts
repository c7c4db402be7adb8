/** Gives the keyboard to a control. Where its row is leaving a list, the row beside it takes over. */
export function giveKeyboard(control: Element | null | undefined): void {
  if (!(control instanceof HTMLElement)) return
  const leaving = control.closest('li[inert]')
  const row = leaving && (leaving.nextElementSibling ?? leaving.previousElementSibling)
  const target = row ? [...row.querySelectorAll('button')].at(-1) : control
  target?.focus()
}
