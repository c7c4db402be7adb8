interface ProgressProps {
  /** 0 to 1. */
  value: number
  label: string
  /** Of the part that is done. */
  color?: string
  className?: string
}

const clamp = (value: number): number => Math.max(0, Math.min(1, value || 0))
const described = (value: number, label: string) =>
  ({
    role: 'progressbar',
    'aria-label': label,
    'aria-valuemin': 0,
    'aria-valuemax': 100,
    'aria-valuenow': Math.round(clamp(value) * 100),
  }) as const

export function ProgressBar({
  value,
  label,
  color = 'var(--color-accent-strong)',
  className,
}: ProgressProps) {
  return (
    <div
      {...described(value, label)}
      className={`overflow-hidden rounded-pill bg-line ${className ?? 'h-1.5 w-full'}`}
    >
      <div
        className="h-full rounded-pill transition-[width] duration-300"
        style={{ width: `${clamp(value) * 100}%`, background: color }}
      />
    </div>
  )
}

const RADIUS = 15.915 // A circle of a hundred units round.

export function ProgressRing({
  value,
  label,
  color = 'var(--color-accent-strong)',
  className,
}: ProgressProps) {
  const ring = { cx: 18, cy: 18, r: RADIUS, fill: 'none', strokeWidth: 3.2 }
  return (
    <div {...described(value, label)} className={className ?? 'size-9 shrink-0'}>
      <svg viewBox="0 0 36 36" className="size-full -rotate-90" aria-hidden>
        <circle {...ring} stroke="var(--color-line)" />
        <circle
          {...ring}
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={`${clamp(value) * 100} 100`}
          className="transition-[stroke-dasharray] duration-300"
          opacity={clamp(value) > 0 ? 1 : 0}
        />
      </svg>
    </div>
  )
}
