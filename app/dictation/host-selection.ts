// A text that the window has selected by itself. The widget sees selections in other programs only: it is told of
// this one, and where it ends on the screen.

import type { SyntheticEvent } from 'react'

export interface HostTextSelection {
  text: string
  /** In pixels of the screen. */
  bounds: { x: number; y: number; width: number; height: number }
  /** What to do with it, in a few words. */
  hint?: string
}

type SelectEvent = SyntheticEvent<HTMLTextAreaElement>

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

/** Where the caret before a character stands in the page: a field does not tell, a copy of it does. */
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

/** What is left of an element by all that cuts it off. */
export function visibleClientRect(element: Element): Edges {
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

/** The page fills its window: when it is zoomed, fewer of its own pixels do. */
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

/** Brings the bubble back where somebody selects the text again with the mouse, which the bubble is made for. */
export function offerSelected({ currentTarget: field, nativeEvent }: SelectEvent, hint: string): void {
  const isSelected = field.selectionStart < field.selectionEnd
  if (isSelected && nativeEvent.type === 'mouseup') pushHostTextSelection(field, hint)
}

/** The text is gone from the screen, and the widget's bubble has nothing left to stand beside. */
export const withdrawHostTextSelection = (): void =>
  tellWidget({ text: '', bounds: { x: 0, y: 0, width: 0, height: 0 } })
