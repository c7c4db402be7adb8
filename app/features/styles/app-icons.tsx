import { useState } from 'react'
import type { DeviceInstalledApp } from '../../../main/ipc/schemas'

interface AppIconProps {
  app: DeviceInstalledApp
  className?: string
}

/** The icon of an application, or how its name begins. */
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
  <span className="flex items-center">
    {shown.map((app) => (
      <span key={app.packageId} title={app.appLabel} className="-mr-1.5 rounded-[10px] bg-card p-0.5">
        <AppIcon app={app} className="size-6" />
      </span>
    ))}
    {overflow > 0 && (
      <span className="ml-3 text-caption font-medium text-ink-soft tabular-nums">
        + {String(overflow).padStart(2, '0')}
      </span>
    )}
  </span>
)
