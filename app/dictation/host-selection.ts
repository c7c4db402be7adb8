// A text that the window has selected by itself. The widget sees selections in other programs only: it is told of
// this one, and where it ends on the screen.

interface HostTextSelection {
  text: string
  /** Where the selected text ends, in pixels of the screen. */
  bounds: { x: number; y: number; width: number; height: number }
  /** A few words on what can be done with the text. */
  hint?: string
}

interface Edges {
  left: number
  top: number
  right: number
  bottom: number
}

/** The styles that decide where a field breaks its lines. */
const MIRRORED = [
  'box-sizing',
  'width',
  'padding-top',
  'padding-right',
  'padding-bottom',
  'padding-left',
  'border-top-width',
  'border-right-width',
  'border-bottom-width',
  'border-left-width',
  'font-family',
  'font-size',
  'font-weight',
  'font-style',
  'letter-spacing',
  'line-height',
  'text-transform',
  'word-spacing',
  'text-indent',
  'text-align',
]
const FALLBACK_LINE_HEIGHT = 16

/** Finds where a character stands in the page. A field does not tell that, but a copy of it does. */
function caretClientRect(field: HTMLTextAreaElement, position: number) {
  const style = getComputedStyle(field)
  const place = field.getBoundingClientRect()
  const mirror = document.createElement('div')
  for (const name of MIRRORED) mirror.style.setProperty(name, style.getPropertyValue(name))
  Object.assign(mirror.style, {
    position: 'absolute',
    visibility: 'hidden',
    whiteSpace: 'pre-wrap',
    overflowWrap: 'break-word',
    height: 'auto',
    left: `${place.left}px`,
    top: `${place.top - field.scrollTop}px`,
  })
  const marker = document.createElement('span')
  marker.textContent = field.value.slice(position) || '.'
  mirror.append(field.value.slice(0, position), marker)
  document.body.append(mirror)
  const { left, top, height } = marker.getBoundingClientRect()
  mirror.remove()
  // The bubble opens to the right, over words that are read from there.
  const x = style.direction === 'rtl' ? place.right : left
  return { x, y: top, height: Number.parseFloat(style.lineHeight) || height || FALLBACK_LINE_HEIGHT }
}

const clips = ({ overflowX, overflowY }: CSSStyleDeclaration): boolean =>
  overflowX !== 'visible' || overflowY !== 'visible'

/** The part of an element that can be seen, after everything around it has cut something off. */
function visibleClientRect(element: Element): Edges {
  const visible = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity }
  for (let at: Element | null = element; at; at = at.parentElement) {
    if (at !== element && !clips(getComputedStyle(at))) continue
    const { left, top, right, bottom } = at.getBoundingClientRect()
    visible.left = Math.max(visible.left, left)
    visible.top = Math.max(visible.top, top)
    visible.right = Math.min(visible.right, right)
    visible.bottom = Math.min(visible.bottom, bottom)
  }
  return visible
}

/** How far the page is zoomed: it fills its window, which is fewer of the page's own pixels wide then. */
const pageZoom = (): number => outerWidth / innerWidth || 1

const tellWidget = (payload: HostTextSelection): void =>
  window.widgetBridgeIpc?.sendMessage({ channel: 'widget-bridge:host-selection-changed', payload })

/** Tells the widget that all of the field's text is selected; its bubble opens where the text ends. */
export function pushHostTextSelection(
  field: HTMLTextAreaElement,
  hint?: string,
): HostTextSelection['bounds'] {
  const text = field.value
  const caret = caretClientRect(field, text.length)
  const visible = visibleClientRect(field)
  const x = Math.min(Math.max(caret.x, visible.left), visible.right)
  const y = Math.min(Math.max(caret.y, visible.top), visible.bottom - caret.height)
  const zoom = pageZoom()
  const bounds = { x: screenX + x * zoom, y: screenY + y * zoom, width: 1, height: caret.height * zoom }
  tellWidget({ text, bounds, ...(hint && { hint }) })
  return bounds
}

/** Tells the widget that the text is gone from the screen, so that its bubble has nothing left to stand beside. */
const withdrawHostTextSelection = (): void =>
  tellWidget({ text: '', bounds: { x: 0, y: 0, width: 0, height: 0 } })

/**
 * The keys that select text together with Shift or Ctrl. After any other key, such as the talk key, the bubble must
 * not come back to a text that somebody works on.
 */
const SELECTING_KEYS = /^(a|Arrow\w+|Home|End|Page\w+)$/i
/** How often the window's place is looked up: nobody tells a page that its window moves. */
const LOOK_MS = 250

/**
 * Offers the widget whatever is selected in the field, the same text as often as somebody selects it, and keeps the
 * bubble beside it when the window moves.
 */
export function offerSelections(field: HTMLTextAreaElement, hint: string) {
  const place = () => {
    const { left, top } = field.getBoundingClientRect()
    return [screenX, screenY, outerWidth, innerWidth, left, top, field.scrollTop].join()
  }
  let lastPlace = place()
  let isOffered = false
  let isMoving = false

  function offer(): void {
    const isSelected = document.activeElement === field && field.selectionStart < field.selectionEnd
    if (isSelected) pushHostTextSelection(field, hint)
    else if (isOffered) withdrawHostTextSelection()
    isOffered = isSelected
    isMoving = false
    lastPlace = place()
  }
  // The field has its new selection only after this event.
  const onRelease = () => void setTimeout(offer)
  const onKey = ({ key }: KeyboardEvent) => SELECTING_KEYS.test(key) && offer()
  /** What had the keyboard when the text selected itself. A press is still meant for it, and would write over the text. */
  let button: Element | null = null
  const onKeyDown = (event: KeyboardEvent) => {
    const isWhole = field.selectionEnd - field.selectionStart === field.value.length
    if (!isWhole || !(event.key === 'Enter' || event.key === ' ') || !(button instanceof HTMLButtonElement))
      return
    event.preventDefault()
    button.click()
  }
  const look = setInterval(() => {
    const now = place()
    if (now !== lastPlace) {
      if (isOffered && !isMoving) withdrawHostTextSelection()
      isMoving = true
      lastPlace = now
    } else if (isMoving && isOffered) offer()
  }, LOOK_MS)
  document.addEventListener('mouseup', onRelease)
  field.addEventListener('keyup', onKey)
  field.addEventListener('keydown', onKeyDown)

  return {
    offer,
    selectAll(): void {
      if (document.activeElement !== field) button = document.activeElement
      field.focus({ preventScroll: true })
      field.select()
      offer()
    },
    end(): void {
      clearInterval(look)
      document.removeEventListener('mouseup', onRelease)
      field.removeEventListener('keyup', onKey)
      field.removeEventListener('keydown', onKeyDown)
      withdrawHostTextSelection()
    },
  }
}
