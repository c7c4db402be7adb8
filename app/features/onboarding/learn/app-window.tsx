import type { ComponentType, ReactNode } from 'react'
import { PolishStar } from './logos'

interface AppWindowProps {
  Logo: ComponentType<{ className?: string }>
  logoClass: string
  label: string
  toneLabel: string
  /** The colours of the window's title bar. */
  barClass: string
  children: ReactNode
}

/** A drawn window of a program that people use every day, in which the lesson's text appears. */
export function AppWindow({ Logo, logoClass, label, toneLabel, barClass, children }: AppWindowProps) {
  return (
    <section
      aria-label={label}
      className="overflow-hidden rounded-card border border-line-strong bg-card shadow-xl shadow-ink/8"
    >
      <header className={`flex h-11 short:h-9 items-center gap-2.5 px-4 ${barClass}`}>
        <span className="grid size-6 place-items-center rounded-full bg-white shadow-sm shadow-ink/15">
          <Logo className={`size-3.5 ${logoClass}`} />
        </span>
        <span className="font-semibold">{label}</span>
        <span className="ml-auto flex items-center gap-1.5 text-caption">
          <PolishStar className="size-3" />
          Style: <strong className="font-semibold">{toneLabel}</strong>
        </span>
      </header>
      {children}
    </section>
  )
}

/** A line above the text, such as who it goes to. */
export const WindowRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex items-center gap-2 border-b border-line px-5 py-2.5 short:py-1.5">
    <strong className="font-semibold text-ink-strong">{label}</strong>
    {children}
  </div>
)
