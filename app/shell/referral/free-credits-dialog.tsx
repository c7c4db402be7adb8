/*
 * Draws the referral dialog: one tab to share a link or send an invite, and one for the friends
 * already referred. The open tab and the reminders are held by the caller; the code and the list
 * of friends are fetched here and handed down. The length of that list decides both whether the
 * second tab is offered and whether more invites are possible. `ReferralLink` keeps only its own
 * short "Copied" state.
 */
import { Check, Copy, Link2, type LucideIcon, Megaphone, PartyPopper, Zap } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { webSiteUrl } from '../../../shared/build-settings'
import { formatCreditsAsTalkTime } from '../../../shared/credits/talk-time'
import { useReferralCode, useReferredUsers } from '../../api/account/hooks'
import { copyText } from '../../api/clipboard'
import { resource } from '../../components/resource'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import { Tabs } from '../../components/ui/tabs'
import { InviteForm } from './invite-form'
import { PastReferrals, type useNudge } from './past-referrals'
import { formatUseToCome, REFERRAL_REWARD_THRESHOLD } from './referral-status'

export type ReferralTab = 'refer' | 'past-referrals'

/**
 * From this many referred friends on, the link and the form give way to a notice. That notice
 * spells out the number 3, so the two have to change together.
 */
const MAX_REFERRALS = 3
const COPIED_MS = 5000
/**
 * `reward` goes to the one who invites, `grant` to the friend. They are worked out once, when the
 * module loads, from 2000 and 5000 credits at the Pro rate.
 */
const reward = formatCreditsAsTalkTime(2000, 'pro')
const grant = formatCreditsAsTalkTime(5000, 'pro')
const threshold = formatUseToCome(REFERRAL_REWARD_THRESHOLD)

/**
 * Shared by both queries below. Each spreads it first, so that options named after it win.
 */
const cached = { refetchOnReconnect: false, refetchOnMount: false } as const

interface FreeCreditsDialogProps {
  tab: ReferralTab
  onTabChange(tab: ReferralTab): void
  onClose(): void
  /** The reminders to friends. They come from outside the dialog, because they go on when it is closed. */
  nudge: ReturnType<typeof useNudge>
}

export function FreeCreditsDialog({ tab, onTabChange, onClose, nudge }: FreeCreditsDialogProps) {
  // The code never goes stale and is never dropped from the cache, so opening the dialog again
  // shows it without another request.
  const { data: code } = useReferralCode({
    ...cached,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  })
  // Unlike the code, this list grows, so mounting may fetch it again once it is older than a
  // minute: reopening after 30 seconds uses the cache, after 90 seconds it asks again. Until the
  // first answer the list is empty, which hides the second tab and leaves inviting possible.
  const { data: users = [], isLoading } = useReferredUsers({
    ...cached,
    refetchOnMount: true,
    staleTime: 60_000,
  })
  const past = { value: 'past-referrals', label: 'Past referrals' } as const
  return (
    <Dialog
      title="Refer and earn rewards"
      hideTitle
      focusSelf
      onClose={onClose}
      className="flex h-fit w-[460px] flex-col overflow-y-auto p-6"
    >
      <Tabs
        label="Referrals"
        value={tab}
        onChange={onTabChange}
        tabs={[{ value: 'refer', label: 'Refer' }, ...(users.length > 0 ? [past] : [])]}
      >
        {/* The contents of both tabs lie in one place, so that the tabs stay where they are under the pointer, and
            the address that somebody has begun to type stays, too. */}
        <div className="grid grid-cols-[minmax(0,1fr)] *:[grid-area:1/1]">
          <div inert={tab !== 'refer'} className={tab === 'refer' ? '' : 'invisible'}>
            <Refer code={code?.referralCode ?? null} isFull={users.length >= MAX_REFERRALS} />
          </div>
          {tab === 'past-referrals' && (
            <div>
              <PastReferrals users={users} isLoading={isLoading} {...nudge} />
            </div>
          )}
        </div>
      </Tabs>
    </Dialog>
  )
}

/**
 * `code` is null until it has been fetched; the rest of the tab is drawn without waiting for it.
 */
function Refer({ code, isFull }: { code: string | null; isFull: boolean }) {
  return (
    <>
      <div className="relative mt-5 flex min-h-36 items-center rounded-card bg-accent-soft/45 py-5 pr-40 pl-5">
        <div>
          <span className="inline-flex items-center gap-1.5 rounded-pill bg-ink px-2.5 py-1 text-caption font-medium text-white">
            <Zap className="size-3 fill-pro text-pro" aria-hidden />~{reward} Pro talk time
          </span>
          <h2 className="mt-3 text-title font-semibold text-ink-strong">Refer and earn rewards</h2>
          <p className="mt-1 text-balance text-ink-soft">
            Give ~{grant}, <span className="whitespace-nowrap">get ~{reward}</span> of Pro talk time
          </p>
        </div>
        <img
          src={resource('icons/gift-monkey.svg')}
          alt="referral monkey"
          className="absolute right-3 bottom-0 h-36"
        />
      </div>

      <h3 className="mt-5 font-medium text-ink-strong">How it works</h3>
      <ul className="mt-2 space-y-2 text-ink-soft">
        <Step icon={Megaphone}>Share your invite link</Step>
        <Step icon={Zap}>
          They sign up and get <b className="text-ink-strong">~{grant}</b> of free Pro talk time
        </Step>
        <Step icon={PartyPopper}>
          You get <b className="text-ink-strong">~{reward}</b> free when they dictate {threshold} in Pro mode
        </Step>
      </ul>

      {isFull ? (
        <p className="mt-5 rounded-card bg-paper p-4 text-center">You have referred 3 people already.</p>
      ) : (
        <>
          <ReferralLink code={code} />
          <InviteForm />
        </>
      )}
    </>
  )
}

/**
 * `icon` is renamed with a capital because JSX takes a lower-case name for an HTML tag.
 */
const Step = ({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) => (
  <li className="flex items-center gap-3">
    <Icon className="size-4 shrink-0 text-accent-strong" aria-hidden />
    <span>{children}</span>
  </li>
)

function ReferralLink({ code }: { code: string | null }) {
  const [isReferralCopied, setCopied] = useState(false)
  // Without a code the link shows '…' in its place, which keeps the row standing but leads
  // nowhere; `copy` therefore checks the code and not the link.
  const referralLink = webSiteUrl(`/r?${code ?? '…'}`)

  // The time runs from the change to "Copied". Another successful copy after 3 seconds changes no
  // state, so the label still goes back at 5 seconds. The cleanup stops the timer when the row
  // disappears.
  useEffect(() => {
    if (!isReferralCopied) return
    const timer = setTimeout(() => setCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [isReferralCopied])

  /** Copies the link. The button says "Copied" only when the link can really be pasted. */
  async function copy(): Promise<void> {
    if (!code) return
    try {
      await copyText(referralLink)
      setCopied(true)
    } catch {
      // A copy that fails within those 5 seconds takes an earlier "Copied" back at once.
      setCopied(false)
    }
  }
  return (
    <div className="mt-5 flex items-center gap-2 rounded-control border border-line-strong bg-paper py-1 pr-1 pl-3">
      <Link2 className="size-4 shrink-0 text-ink-soft" aria-hidden />
      <span className="min-w-0 flex-1 truncate select-text">{referralLink}</span>
      <Button size="small" onClick={() => void copy()}>
        {isReferralCopied ? (
          <Check className="size-3.5" aria-hidden />
        ) : (
          <Copy className="size-3.5" aria-hidden />
        )}
        {isReferralCopied ? 'Copied' : 'Copy'}
      </Button>
    </div>
  )
}
