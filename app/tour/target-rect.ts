/*
 * Turns CSS selectors into window positions and renders the caller again when one of them changes.
 * While active, one shared update measures at once, on the next frame, and whenever sizes, the
 * tree, the window or a scroll position change. Switching off or changing the selectors removes
 * the listeners and empties the state.
 */
import { useEffect, useState } from 'react'

export interface TargetRect {
  top: number
  left: number
  width: number
  height: number
  bottom: number
  right: number
}

export const TOUR_DIM_AREA_ID = 'tour-dim-area'
export const TOUR_DIM_AREA_SELECTOR = `#${TOUR_DIM_AREA_ID}`

function measure(selector: string): TargetRect | null {
  const element = document.querySelector(selector)
  if (!element) return null
  const { top, left, width, height, bottom, right } = element.getBoundingClientRect()
  return { top, left, width, height, bottom, right }
}

/**
 * No selector may contain this character, because the joined key is split on it again.
 */
const SEPARATOR = '|'

/** Gives the places of the elements that exist, kept current while the page moves under them. */
export function useTourTargetRects(active: boolean, selectors: readonly string[]): TargetRect[] {
  const [rects, setRects] = useState<TargetRect[]>([])
  // A string compares by value, so a new array with the same selectors on each render does not
  // restart the effect.
  const key = selectors.join(SEPARATOR)

  useEffect(() => {
    if (!active || !key) return
    const wanted = key.split(SEPARATOR)
    let last = ''
    const update = () => {
      // Missing elements are dropped, so an index here need not match the selector's index.
      const next = wanted.map(measure).filter((rect) => rect !== null)
      const seen = JSON.stringify(next)
      // Scrolling calls this often; equal measurements must not cause a render.
      if (seen !== last) setRects(next)
      last = seen
    }
    update()
    const frame = requestAnimationFrame(update)
    const sizes = new ResizeObserver(update)
    for (const selector of wanted) {
      const element = document.querySelector(selector)
      if (element) sizes.observe(element)
    }
    const elements = new MutationObserver(update)
    elements.observe(document.body, { childList: true, subtree: true })
    window.addEventListener('resize', update)
    // Scroll events of inner elements do not bubble, so only the capture phase hears them here.
    document.addEventListener('scroll', update, true)
    return () => {
      cancelAnimationFrame(frame)
      sizes.disconnect()
      elements.disconnect()
      window.removeEventListener('resize', update)
      document.removeEventListener('scroll', update, true)
      setRects([])
    }
  }, [active, key])

  return active ? rects : []
}

export const useTourTargetRect = (active: boolean, selector: string): TargetRect | undefined =>
  useTourTargetRects(active, [selector])[0]
