/*
 * Draws the header of the sign-in flow: logo, trail of steps, room for an extra control, and a
 * progress bar beneath. It holds no state and works nothing out about the progress, so the caller
 * has to keep the step statuses and the percentage in agreement. Each step is handed to a small
 * component that turns its status into a look and into what a screen reader is told.
 */
import { Check, ChevronRight } from 'lucide-react'
import { Fragment, type ReactNode } from 'react'
import { resource } from './resource'

export interface AuthFlowStep {
  key: string
  label: string
  /**
   * "active" and "current" are drawn alike. An "upcoming" step gets the softer text.
   */
  status: 'done' | 'active' | 'current' | 'upcoming'
}

const DONE_COLOR = '#5EC6C3'

interface AuthFlowHeaderProps {
  /**
   * Shown in the order given, with an arrow before each step but the first. Keys must be unique,
   * as React tells the steps apart by them.
   */
  steps: readonly AuthFlowStep[]
  /** How much of the way is done, from 0 to 100. */
  progressPercent: number
  trailing?: ReactNode
}

/** Shows where somebody new stands on the way from signing in to the first dictation. */
export function AuthFlowHeader({ steps, progressPercent, trailing }: AuthFlowHeaderProps) {
  // The percentage becomes the width of the bar as it stands, without being limited to the range.
  return (
    <header className="shrink-0">
      <div className="drag-area grid h-16 short:h-12 grid-cols-[minmax(max-content,1fr)_auto_1fr] items-center gap-x-6 px-8">
        <img
          src={resource('build/logo-full.svg')}
          alt="Wembrix"
          className="pointer-events-none h-8 select-none short:h-7"
        />
        <ol className="pointer-events-none flex items-center gap-3 text-caption tracking-[0.08em] uppercase select-none">
          {steps.map(({ key, ...step }, index) => (
            <Fragment key={key}>
              {index > 0 && (
                <li aria-hidden>
                  <ChevronRight className="size-3 text-ink-faint" />
                </li>
              )}
              <Crumb {...step} />
            </Fragment>
          ))}
        </ol>
        <div className="no-drag-area justify-self-end">{trailing}</div>
      </div>
      <div className="h-0.5 bg-line">
        <div
          className="h-full rounded-r-pill bg-accent transition-[width] duration-300"
          style={{ width: `${progressPercent}%` }}
        />
      </div>
    </header>
  )
}

function Crumb({ label, status }: Omit<AuthFlowStep, 'key'>) {
  // The step somebody is at is also announced as such through `aria-current`, as bold text alone
  // would not set it apart from the finished ones.
  const isHere = status === 'active' || status === 'current'
  const isDone = status === 'done'
  return (
    <li
      aria-current={isHere ? 'step' : undefined}
      className={`flex items-center gap-1.5 ${isDone || isHere ? 'font-bold text-ink' : 'text-ink-soft'}`}
    >
      {isDone && (
        <span className="grid size-4 place-items-center rounded-full" style={{ background: DONE_COLOR }}>
          <Check className="size-2.5 text-white" strokeWidth={4} aria-label="Done" />
        </span>
      )}
      {label}
    </li>
  )
}
