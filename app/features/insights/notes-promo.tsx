/*
 * Shows a pill that promotes a sibling app. The hook gives the app's entry, its gate and its
 * action, and NotesPromo turns them into a blank placeholder, nothing, a locked pill or a pill
 * with a verb. The checks run in a fixed order, loading, then absence, then the lock, and the
 * action is asked for only when all of them have passed.
 */
import { LockKeyhole } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatTalkMinutes } from '../../../shared/credits/talk-time'
import type { NotesUnlockGate } from '../../api/apps/notes-unlock'
import { NOTES_APP_ID, type SiblingAppAction, useWembrixApps } from '../../api/apps/siblings'
import { Tooltip } from '../../components/ui/tooltip'

/**
 * Read together with the mark that follows it, so 'sign-in' gives "Sign in to Notes". The Record
 * type demands a verb as soon as a state is added.
 */
const NOTES_PROMO_VERB: Record<SiblingAppAction['state'], string> = {
  'get-app': 'Try',
  'sign-in': 'Sign in to',
  open: 'Open',
}

/** Tells of Wembrix Notes: how much talk time unlocks it, or the way there. */
export function NotesPromo() {
  const { isResolved, secondaryApps, notesGate, actionFor } = useWembrixApps()
  const notes = secondaryApps.find(({ appId }) => appId === NOTES_APP_ID)
  // The empty box is as high as the pill's min-h-10, so what stands below does not jump when the
  // pill comes in. The gate is waited for only if the app is listed.
  if (!isResolved || (notes && notesGate.status === 'resolving')) return <div className="h-10" aria-hidden />
  if (!notes) return null
  if (notesGate.status === 'locked') return <LockedPromo gate={notesGate} />
  const { state, run } = actionFor(notes)
  const chip = (
    <>
      <span className="text-ink-soft">{NOTES_PROMO_VERB[state]}</span>
      <NotesMark />
    </>
  )
  // Without a run there is nothing to press, so the chip becomes a plain span instead of a button.
  return (
    <Pill text="Capture meetings, decisions, and what happens next.">
      {run ? (
        <button type="button" onClick={run} className={`${chipLook} transition-colors hover:bg-accent-soft`}>
          {chip}
        </button>
      ) : (
        <span className={chipLook}>{chip}</span>
      )}
    </Pill>
  )
}

function LockedPromo({ gate }: { gate: NotesUnlockGate }) {
  // The names follow the order of the array, so both lists have to be changed together.
  const [remaining, required, used] = [gate.minutesRemaining, gate.minutesRequired, gate.minutesUsed].map(
    formatTalkMinutes,
  )
  return (
    <Pill
      text={`Dictate ${remaining} more to unlock Wembrix Notes.`}
      title={`Dictate ${required} to unlock Wembrix Notes — ${used} so far.`}
    >
      <span className={`${chipLook} opacity-55`}>
        <LockKeyhole className="size-3.5" aria-hidden />
        <NotesMark />
      </span>
    </Pill>
  )
}

/**
 * Declared below the components that use it, which works because they read it only when they
 * render.
 */
const chipLook = 'flex h-8 shrink-0 items-center gap-1.5 rounded-pill bg-accent-soft/60 px-3 font-medium'

const Pill = ({ text, title, children }: { text: string; title?: string; children: ReactNode }) => (
  <Tooltip text={title}>
    <div className="flex min-h-10 w-fit max-w-full items-center gap-3 rounded-[1.25rem] bg-card py-1 pr-1 pl-4 text-caption text-ink">
      {text}
      {children}
    </div>
  </Tooltip>
)

const NotesMark = () => (
  <svg viewBox="0 0 62 19" className="h-[19px] w-auto text-ink-strong" role="img" aria-label="Notes">
    <rect x="0" y="1" width="17" height="17" rx="5" fill="currentColor" />
    <path
      d="M5 12.5V9.5M8.5 13.5v-8M12 11.5v-4"
      stroke="var(--color-pro)"
      strokeWidth="1.8"
      strokeLinecap="round"
    />
    <text x="22" y="14" fontSize="13" fontWeight="700" fill="currentColor">
      Notes
    </text>
  </svg>
)
