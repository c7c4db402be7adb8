interface StepBadgeProps {
  label: string
  number?: number
}

/** A small mark above the heading that tells which part of onboarding this is. */
export function StepBadge({ label, number }: StepBadgeProps) {
  return (
    <p className="flex gap-1.5 self-start rounded-pill border border-line-strong bg-card px-3 py-1 text-caption font-medium tracking-[0.04em] text-ink-soft uppercase">
      {number !== undefined && (
        <>
          <span className="text-ink-strong">Step 0{number}</span>
          <span>:</span>
        </>
      )}
      <span>{label}</span>
    </p>
  )
}
