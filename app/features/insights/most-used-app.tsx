import type { DayTopApp } from './data/answers'

export function MostUsedAppRow({ app }: { app: DayTopApp }) {
  const icon = null
  return (
    <p className="mt-4 flex items-center gap-2 border-t border-card pt-3.5 text-caption text-ink-soft">
      Most-used app
      <span
        className="ml-auto grid size-5 shrink-0 place-items-center overflow-hidden rounded-full bg-accent-soft text-[11px] font-semibold text-accent-strong"
        aria-hidden
      >
        {icon ? <img src={icon} alt="" className="size-full" /> : app.appLabel.charAt(0).toUpperCase()}
      </span>
      <strong className="min-w-0 truncate font-semibold text-ink-strong">{app.appLabel}</strong>
    </p>
  )
}
