import { useState } from 'react'
import type { DeviceInstalledApp } from '../../../main/ipc/schemas'
import { appKey } from './apps'

interface AppIconProps {
  app: DeviceInstalledApp
  className?: string
}

/** The icon of an application, or the first letters of its name. */
export function AppIcon({ app: { appLabel, iconDataUrl }, className = 'size-7' }: AppIconProps) {
  const [broken, setBroken] = useState<string | null>(null)
  const look = `grid shrink-0 place-items-center overflow-hidden rounded-small ${className}`
  if (iconDataUrl && iconDataUrl !== broken) {
    return (
      <span className={look} aria-hidden>
        <img src={iconDataUrl} alt="" onError={() => setBroken(iconDataUrl)} className="size-full" />
      </span>
    )
  }
  return (
    <span className={`${look} bg-accent-soft text-[11px] font-semibold text-accent-strong`} aria-hidden>
      {appLabel.slice(0, 2).toUpperCase()}
    </span>
  )
}

interface AppStripProps {
  shown: readonly DeviceInstalledApp[]
  overflow: number
}

export const AppStrip = ({ shown, overflow }: AppStripProps) => (
  <span className="flex items-center gap-1.5">
    <span className="flex pl-1.5">
      {shown.map((app) => (
        <span key={appKey(app)} title={app.appLabel} className="-ml-1.5 rounded-[8px] bg-card p-px">
          <AppIcon app={app} className="size-5 rounded-[7px]!" />
        </span>
      ))}
    </span>
    {/* The number is left out where no icon stands before it: then all of the style's programs are on another
        device. */}
    {shown.length > 0 && overflow > 0 && (
      <span className="text-caption font-medium whitespace-nowrap text-ink-soft tabular-nums">
        + {String(overflow).padStart(2, '0')}
      </span>
    )}
  </span>
)
