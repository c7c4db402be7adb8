import { useInstalledApps } from '../../api/apps/installed'
import type { DayTopApp } from './data/answers'

/** The shortest address of an icon that can hold a picture. */
const MIN_ICON_LENGTH = 64
const isValidIconDataUrl = (url: string | null | undefined): url is string =>
  typeof url === 'string' && url.startsWith('data:image/') && url.length > MIN_ICON_LENGTH

/** The icon of a program. A web site has none among the programs, and that of its browser would mislead. */
function useAppIcon({ packageId, domain }: DayTopApp): string | null {
  const { data: installed = [] } = useInstalledApps()
  const icon = domain ? null : installed.find((app) => app.packageId === packageId)?.iconDataUrl
  return isValidIconDataUrl(icon) ? icon : null
}

export function MostUsedAppRow({ app }: { app: DayTopApp }) {
  const icon = useAppIcon(app)
  return (
    <p className="mt-4 flex items-center gap-2 border-t border-card pt-3.5 text-caption text-ink-soft">
      <span className="mr-auto shrink-0">Most-used app</span>
      <span
        className="grid size-5 shrink-0 place-items-center overflow-hidden rounded-full bg-accent-soft text-[11px] font-semibold text-accent-strong"
        aria-hidden
      >
        {icon ? <img src={icon} alt="" className="size-full" /> : app.appLabel.charAt(0).toUpperCase()}
      </span>
      <strong className="min-w-0 truncate font-semibold text-ink-strong">{app.appLabel}</strong>
    </p>
  )
}
