/*
 * Places a tour card to the right of the sidebar, with a tail that points at the current step's
 * row. The position is worked out on each render from the measured row and sidebar and from the
 * card's own height, which a ResizeObserver reports. Until that height is known the card is
 * transparent, so it is not seen in a wrong place. A separate layer beneath it darkens the page.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { type TargetRect, TOUR_DIM_AREA_SELECTOR, useTourTargetRect } from '../../tour/target-rect'

const GAP = 12
const EDGE_MARGIN = 8
const TAIL_INSET = 28

/**
 * Where the card points: to its step's row in the sidebar, or to the card around the rows while they are folded away.
 */
function useTourAnchor(stepIndex: number): { anchor?: TargetRect; sidebar?: TargetRect } {
  const row = useTourTargetRect(true, `[data-tour-step-anchor="${stepIndex}"]`)
  const card = useTourTargetRect(true, '[data-tour-card-anchor]')
  const sidebar = useTourTargetRect(true, '[data-tour-sidebar]')
  return { anchor: row ?? card, sidebar }
}

interface TourAnchoredCardProps {
  stepIndex: number
  width?: number
  /** Whether the page behind the card goes dark. */
  dimBackground?: boolean
  glow?: boolean
  children: ReactNode
}

/** A card beside the sidebar that points at its step's row there. */
export function TourAnchoredCard(props: TourAnchoredCardProps) {
  const { stepIndex, width = 380, dimBackground = false, glow = false, children } = props
  const { anchor, sidebar } = useTourAnchor(stepIndex)
  const card = useRef<HTMLElement>(null)
  const [height, setHeight] = useState(0)
  const isPlaced = Boolean(anchor && sidebar)

  // Depends on `isPlaced` because the section, and with it the ref, exists only once both rects
  // are known.
  useLayoutEffect(() => {
    if (!isPlaced) return
    const sizes = new ResizeObserver(() => setHeight(card.current?.offsetHeight ?? 0))
    sizes.observe(card.current!)
    return () => sizes.disconnect()
  }, [isPlaced])

  if (!anchor || !sidebar) return null
  const centre = anchor.top + anchor.height / 2
  const lowest = innerHeight - height - EDGE_MARGIN
  // In a window 800 high, a card of 300 with its anchor's centre at 400 gets the top 400 - (300 -
  // 28) = 128. With the centre at 780 that would be 508, so `lowest` holds it at 492 and the tail
  // moves down to 288 within the card. The outer `max` wins over `lowest`, so a card too tall for
  // the window still starts at 8.
  const top = Math.max(EDGE_MARGIN, Math.min(centre - (height - TAIL_INSET), lowest))
  return (
    <>
      <DimLayer isDark={dimBackground} />
      <section
        ref={card}
        aria-label="Product tour"
        className={`no-drag-area fixed z-40 rounded-card border border-line bg-card shadow-2xl shadow-ink-strong/20 transition-opacity duration-150 ${
          glow ? 'ring-2 ring-accent' : ''
        } ${height === 0 ? 'opacity-0' : ''}`}
        style={{ left: sidebar.right + GAP, top, width }}
      >
        <span
          className="absolute -left-2 size-4 -translate-y-1/2 rotate-45 border-b border-l border-line bg-card"
          style={{ top: centre - top }}
        />
        <div className="relative">{children}</div>
      </section>
    </>
  )
}

function DimLayer({ isDark }: { isDark: boolean }) {
  const area = useTourTargetRect(true, TOUR_DIM_AREA_SELECTOR)
  // Stays true after the first time the page was dark, so the layer can fade out instead of
  // vanishing. From then on `isDark` only changes the classes, and the faded layer lets clicks
  // through.
  const [isMounted, setMounted] = useState(isDark)
  useEffect(() => {
    if (isDark) setMounted(true)
  }, [isDark])
  if (!area || !isMounted) return null
  const { left, top, width, height } = area
  return (
    <div
      aria-hidden
      className={`no-drag-area fixed z-30 bg-ink-strong/70 transition-opacity duration-300 ${
        isDark ? '' : 'pointer-events-none opacity-0'
      }`}
      style={{ left, top, width, height }}
    />
  )
}
