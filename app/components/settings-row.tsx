import type { ReactNode } from 'react'

/** A card for rows that belong together, with thin lines between them. */
export const SettingsCard = ({ children }: { children: ReactNode }) => (
  <div className="divide-y divide-line rounded-card border border-line bg-card">{children}</div>
)

interface SettingsRowProps {
  title: ReactNode
  hint?: ReactNode
  /** What went wrong with the last change. */
  error?: ReactNode
  /** The id of the element that names the control. */
  titleId?: string
  /** The control. */
  children?: ReactNode
  className?: string
}

export function SettingsRow({ title, hint, error, titleId, children, className = '' }: SettingsRowProps) {
  return (
    <div className={`flex flex-wrap items-center gap-x-6 gap-y-2 px-4 py-3.5 ${className}`}>
      {/* In large type the control goes below the words, in place of squeezing them. */}
      <div className="min-w-0 flex-1 basis-44">
        <p id={titleId} className="font-medium text-ink-strong">
          {title}
        </p>
        {hint && <p className="mt-0.5 text-caption text-ink-soft">{hint}</p>}
        {error && (
          <p role="alert" className="mt-1 text-caption text-danger">
            {error}
          </p>
        )}
      </div>
      {/* Two controls stay together, wherever they stand. */}
      {children && <div className="flex max-w-full items-center gap-4">{children}</div>}
    </div>
  )
}
