import type { ReactNode } from 'react'

interface RingProps {
  /** 0 to 1: how much of the way round is filled, from the top and clockwise. */
  share: number
  /** Of the whole drawing, in pixels. */
  size: number
  radius: number
  strokeWidth: number
  color: string
  trackColor: string
  /** Stands in the middle. */
  children: ReactNode
}

/** How much of something is done or used. What it stands for must be told in words. */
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
          // Its round end alone would show as a dot.
          opacity={share > 0 ? 1 : 0}
          className="transition-[stroke-dasharray] duration-500"
        />
      </svg>
      <span className="relative grid font-semibold tabular-nums">{children}</span>
    </span>
  )
}
