/*
 * Lays out the wallet card: whose talk time it is, the balance beside the top-up button, and a row
 * of pills for the applications. The card itself holds only whether the pointer is on the button,
 * and passes that to the balance so that its bolt can react. The balance and the top-up action
 * come from the parent, while the row of sibling apps fetches its own state through useWembrixApps
 * and picks a pill for each app.
 */
import { AppWindow, ArrowRight, AudioLines, FileText } from 'lucide-react'
import { useState } from 'react'
import { NOTES_APP_ID, type UserApp, useWembrixApps } from '../../../api/apps/siblings'
import { WalletIcon } from '../../../components/illustrations'
import { TopUpButton } from '../packs/top-up-button'
import { APP_PILL_PRESENTATION, AppPill, NotesUnlockPill } from './app-pills'
import type { WalletMeter } from './meter'
import { WalletBalance } from './wallet-balance'

interface WalletCardProps {
  /**
   * Undefined and empty both read "Your talk time"; any other name gets an 's after it. Only the
   * name is truncated when space is short.
   */
  ownerName: string | undefined
  wallet: WalletMeter
  onTopUp(): void
  topUpDisabled: boolean
}

/** The user's talk time, the way to fill it up, and the applications that it can be used in. */
export function WalletCard({ ownerName, wallet, onTopUp, topUpDisabled }: WalletCardProps) {
  // Combined with topUpDisabled below, so a button that is disabled under the pointer stops the
  // invitation even if no leave event arrives.
  const [isPointedAt, setPointedAt] = useState(false)
  return (
    <section className="rounded-panel bg-ink-strong p-6 text-white">
      <header className="flex items-center gap-3">
        <span className="grid size-9 shrink-0 place-items-center rounded-control bg-white/8 text-accent">
          <WalletIcon className="size-[18px]" />
        </span>
        <div className="min-w-0">
          <h2 className="flex font-semibold">
            <span className="truncate">{ownerName || 'Your'}</span>
            <span className="shrink-0 whitespace-pre">{ownerName && "'s"} talk time</span>
          </h2>
          <p className="text-caption text-white/60">One balance for everything you dictate.</p>
        </div>
      </header>
      <div className="mt-5 flex flex-wrap items-center justify-between gap-x-6 gap-y-4">
        <WalletBalance wallet={wallet} isInviting={isPointedAt && !topUpDisabled} />
        <TopUpButton
          look="accent"
          className="group"
          disabled={topUpDisabled}
          onClick={onTopUp}
          onPointerEnter={() => setPointedAt(true)}
          onPointerLeave={() => setPointedAt(false)}
        >
          Top up
          <ArrowRight className="size-4 transition-transform group-hover:translate-x-0.5" aria-hidden />
        </TopUpButton>
      </div>
      <footer className="mt-5 flex flex-wrap items-center gap-2 border-t border-white/10 pt-4">
        <span className="mr-1 text-caption text-white/60">Works in</span>
        <AppPill icon={AudioLines} label="Durur" status="Active" accent="live" />
        <SiblingApps />
      </footer>
    </section>
  )
}

/**
 * "Wembrix Notes" becomes "Notes" in any letter case. The name "Wembrix" alone is kept, since the
 * pattern needs a space after it. NotesUnlockPill puts the prefix back in its tooltip, so it
 * relies on getting the short label.
 */
const shortAppLabel = (name: string): string => name.replace(/^wembrix\s+/i, '')

function SiblingApps() {
  const { isResolved, secondaryApps, notesGate, actionFor } = useWembrixApps()
  const soon = <AppPill icon={FileText} label="Notes" status="Soon" accent="idle" />
  // An unresolved list and an empty one look the same: a single Notes pill that cannot be pressed,
  // so the row is not left with a gap.
  if (!isResolved || secondaryApps.length === 0) return soon

  // The gate concerns Notes alone and is asked before actionFor, so a resolving or locked Notes
  // offers no action. With any other gate status, Notes is treated like the other apps.
  const pillOf = (app: UserApp) => {
    const isNotes = app.appId === NOTES_APP_ID
    const face = { icon: isNotes ? FileText : AppWindow, label: shortAppLabel(app.name) }
    if (isNotes && notesGate.status === 'resolving') return <AppPill {...face} status="Soon" accent="idle" />
    if (isNotes && notesGate.status === 'locked') return <NotesUnlockPill {...face} gate={notesGate} />
    // The state picks the text and colour, and run makes the pill a button; a null run leaves it
    // as plain text.
    const { state, run } = actionFor(app)
    return <AppPill {...face} {...APP_PILL_PRESENTATION[state]} onClick={run} />
  }
  return secondaryApps.map((app) => <span key={app.appId}>{pillOf(app)}</span>)
}
