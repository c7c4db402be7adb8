// Every press counts once. A key that is held, and the second half of a double click, would go on to what the first
// press has just opened or uncovered.

const CONTROL =
  'button, a, input, textarea, select, label, [contenteditable], [role=option], [role^=menuitem]'

const ignore = (event: Event) => {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/**
 * Whether a key that is held goes on writing into a text. Only Enter in a single line has nothing to write: it would
 * send the form again.
 */
const writes = ({ key, target }: KeyboardEvent): boolean =>
  target instanceof Element &&
  target.matches(`textarea, [contenteditable]${key === 'Enter' ? '' : ', input'}`)

/**
 * What a press is meant for: a control, or the page or dialog beside it. A button that says something else, or has
 * opened its list, is another one by now.
 */
function aimOf(target: Element): unknown[] {
  const control = target.closest(CONTROL)
  return control
    ? [control, control.textContent, control.getAttribute('aria-expanded')]
    : [target.closest('body > *')]
}

/** Lets each press count once. This must be called before anything else listens to the window. */
export function countEachPressOnce(window: Window): void {
  let keyPlace: EventTarget | null = null
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    if (!event.repeat) keyPlace = event.target
    else if (event.target !== keyPlace || !writes(event)) ignore(event)
  }
  window.addEventListener('keydown', onKeyDown, true)

  let aim: unknown[] = []
  let isMeant = true
  const onPointerDown = (event: MouseEvent) => {
    const next = aimOf(event.target as Element)
    // The system says what a double click is: the second press at one spot, as fast as the person's settings have it.
    isMeant = event.detail < 2 || next.every((part, at) => part === aim[at])
    if (isMeant) aim = next
  }
  window.addEventListener('pointerdown', onPointerDown, true)
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const) {
    // A click that comes from a key or a script has no such count.
    window.addEventListener(type, (event) => isMeant || event.detail === 0 || ignore(event), true)
  }
}
