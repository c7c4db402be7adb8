/*
 * Renders the rounded pills that stand for applications in the wallet. A caller passes an accent
 * by name, and the pill looks up the text colour for it, so colours are chosen in one place. The
 * plain pill becomes a button or mere text depending on whether it gets a handler, while the
 * unlock pill is never pressable and draws progress as a thin bar along its bottom edge. Both
 * start from the same class string and so keep one height and shape.
 */
import { ArrowUpRight, type LucideIcon } from 'lucide-react'
import { formatTalkMinutes } from '../../../../shared/credits/talk-time'
import type { NotesUnlockGate } from '../../../api/apps/notes-unlock'
import type { SiblingAppAction } from '../../../api/apps/siblings'

const accents = { live: 'text-[#7bdca6]', attention: 'text-accent', idle: 'text-white/60' }
type Accent = keyof typeof accents

/**
 * The Record type asks for an entry per state, so a new state without a status text and accent
 * fails type checking.
 */
export const APP_PILL_PRESENTATION: Record<SiblingAppAction['state'], { status: string; accent: Accent }> = {
  open: { status: 'Open', accent: 'live' },
  'sign-in': { status: 'Sign in', accent: 'attention' },
  'get-app': { status: 'Get app', accent: 'idle' },
}

/**
 * The progress bar is placed absolutely against this element and cut off by its round corners, so
 * relative and overflow-hidden must stay.
 */
const look =
  'group relative inline-flex h-8 items-center gap-2 overflow-hidden rounded-pill bg-white/8 px-3.5 text-caption font-medium text-white'

interface AppPillProps {
  icon: LucideIcon
  label: string
  status: string
  accent: Accent
  onClick?: (() => void) | null
}

export function AppPill({ icon: Icon, label, status, accent, onClick }: AppPillProps) {
  const content = (
    <>
      <Icon className="size-3.5 text-white/70" aria-hidden />
      {label}
      <span className={accents[accent]}>• {status}</span>
      <ArrowUpRight
        className={`size-3.5 transition-transform group-enabled:group-hover:translate-x-0.5 group-enabled:group-hover:-translate-y-0.5 ${accents[accent]}`}
        aria-hidden
      />
    </>
  )
  // Text that does nothing should not take the keyboard. The arrow stays still here too, because
  // its group-enabled classes match only an enabled control, not a span.
  if (!onClick) return <span className={look}>{content}</span>
  return (
    <button type="button" onClick={onClick} className={`${look} transition-colors hover:bg-white/15`}>
      {content}
    </button>
  )
}

interface NotesUnlockPillProps {
  icon: LucideIcon
  label: string
  gate: NotesUnlockGate
}

/** Stands for Wembrix Notes while that is locked, and shows how much talk time is still missing. */
export function NotesUnlockPill({ icon: Icon, label, gate }: NotesUnlockPillProps) {
  const used = formatTalkMinutes(gate.minutesUsed)
  const required = formatTalkMinutes(gate.minutesRequired)
  return (
    <span
      className={`${look} text-white/60`}
      title={`Dictate ${required} to unlock Wembrix ${label} — ${used} so far.`}
    >
      <Icon className="size-3.5" aria-hidden />
      {label}
      <span className={accents.idle}>• {formatTalkMinutes(gate.minutesRemaining)} to go</span>
      <span
        role="progressbar"
        aria-label={`Talk time toward unlocking Wembrix ${label}`}
        aria-valuemin={0}
        aria-valuemax={gate.minutesRequired}
        aria-valuenow={gate.minutesUsed}
        aria-valuetext={`${used} of ${required}`}
        className="absolute inset-x-0 bottom-0 h-[3px] bg-white/10"
      >
        <span className="block h-full bg-accent" style={{ width: `${gate.percent}%` }} />
      </span>
    </span>
  )
}
