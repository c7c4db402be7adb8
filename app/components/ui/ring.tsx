import type { ReactNode } from 'react'

interface RingProps {
  /** How much of the ring is filled, from 0 to 1, clockwise from the top. */
  share: number
  /** The size of the whole drawing, in pixels. */
  size: number
  radius: number
  strokeWidth: number
  color: string
  trackColor: string
  /** What stands in the middle of the ring. */
  children: ReactNode
}

/** A ring that shows how much of something is done or used. What it stands for must also be told in words. */
export function Ring({ share, size, radius, strokeWidth, color, trackColor, children }: RingProps) {
  const circumference = 2 * Math.PI * radius
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: 'none', strokeWidth }
  return (
    <span className="relative grid shrink-0 place-items-center" style={{ width: size, height: size }}>
      <svg viewBox={`0 0 ${size} ${size}`} className="absolute inset-0 -rotate-90" aria-hidden>
        <circle {...circle} stroke={trackColor} />
        <circle
          {...circle}
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={`${circumference * share} ${circumference}`}
          // An empty part is hidden, because its round end alone would show as a dot.
          opacity={share > 0 ? 1 : 0}
          className="transition-[stroke-dasharray] duration-500"
        />
      </svg>
      <span className="relative grid font-semibold tabular-nums">{children}</span>
    </span>
  )
}
