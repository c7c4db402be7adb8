/*
 * Lays a dark sheet over the dimmed area of the page and cuts a rounded hole for each target. The
 * measured boxes of area and targets become one path, drawn in the area's own coordinates. It also
 * scrolls the first target into view.
 */
import { useEffect } from 'react'
import { glide } from '../components/stillness'
import { TOUR_DIM_AREA_SELECTOR, useTourTargetRect, useTourTargetRects } from './target-rect'

const PADDING = 8
const RADIUS = 16

/** The outline of a box with round corners, as the path of a drawing. */
export function roundedRectPath(x: number, y: number, width: number, height: number, radius: number): string {
  // An arc can't be larger than half the shorter side: a box of 100 by 24 with radius 16 gets 12.
  // Zero gives square corners.
  const r = Math.max(0, Math.min(radius, width / 2, height / 2))
  const corner = (endX: number, endY: number) => `A${r} ${r} 0 0 1 ${endX} ${endY}`
  return [
    `M${x + r} ${y}`,
    `H${x + width - r}${corner(x + width, y + r)}`,
    `V${y + height - r}${corner(x + width - r, y + height)}`,
    `H${x + r}${corner(x, y + height - r)}`,
    `V${y + r}${corner(x + r, y)}Z`,
  ].join('')
}

interface TourSpotlightProps {
  active: boolean
  /** Selects the controls that stay bright and can be used. */
  targetSelector: string | readonly string[]
}

/** Darkens the page around the controls that are to be used. */
export function TourSpotlight({ active, targetSelector }: TourSpotlightProps) {
  const selectors = typeof targetSelector === 'string' ? [targetSelector] : targetSelector
  const targets = useTourTargetRects(active, selectors)
  const area = useTourTargetRect(active, TOUR_DIM_AREA_SELECTOR)
  const [first] = selectors

  useEffect(() => {
    if (!active || !first) return
    // Waits for the next frame before it looks for the element; a change of target or an unmount
    // before then cancels the scroll.
    const frame = requestAnimationFrame(() =>
      document.querySelector(first)?.scrollIntoView({ block: 'center', behavior: glide() }),
    )
    return () => cancelAnimationFrame(frame)
  }, [active, first])

  if (!active || !area || targets.length === 0) return null
  // A target at 100 in an area that starts at 20 gets its hole at 100 - 20 - 8 = 72.
  const holes = targets.map(({ left, top, width, height }) =>
    roundedRectPath(
      left - area.left - PADDING,
      top - area.top - PADDING,
      width + 2 * PADDING,
      height + 2 * PADDING,
      RADIUS,
    ),
  )
  // The even-odd rule leaves a hole unpainted inside the outer box. Only the painted part catches
  // the pointer, so clicks in a hole reach the control beneath.
  return (
    <svg
      aria-hidden
      className="pointer-events-none fixed z-30 animate-appear"
      style={{ left: area.left, top: area.top, width: area.width, height: area.height }}
    >
      <path
        d={roundedRectPath(0, 0, area.width, area.height, 0) + holes.join('')}
        fillRule="evenodd"
        className="no-drag-area pointer-events-auto fill-ink-strong/70"
      />
    </svg>
  )
}
