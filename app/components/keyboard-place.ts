/** What opened the list, the menu or the popover that a control is in. */
export function openerOf(control: Element | null): HTMLElement | null {
  const list = control?.closest('[role=listbox], [role=menu], [role=dialog]')
  return list ? document.querySelector(`[aria-controls="${CSS.escape(list.id)}"]`) : null
}

/** Gives the keyboard to a control. Where its row is leaving a list, the row beside it takes over. */
export function giveKeyboard(control: Element | null | undefined): void {
  if (!(control instanceof HTMLElement)) return
  const leaving = control.closest('li[inert]')
  const row = leaving && (leaving.nextElementSibling ?? leaving.previousElementSibling)
  const target = row ? [...row.querySelectorAll('button')].at(-1) : control
  target?.focus()
}
