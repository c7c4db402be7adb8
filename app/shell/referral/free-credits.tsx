/*
 * Shows the referral row and opens its dialog, either by a click or by a window event sent from
 * elsewhere. The open state, the tab and the reminders live here, above the dialog, which is
 * mounted only while open.
 */
import { Gift } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useReferralProgramFlag } from '../../api/account/hooks'
import { deferred } from '../../components/deferred'
import { NavItem } from '../../components/nav-item'
import { OPEN_FREE_CREDITS_MODAL_EVENT } from '../../navigation/navigation'
import type { ReferralTab } from './free-credits-dialog'
import { useNudge } from './past-referrals'

const FreeCreditsDialog = deferred(async () => (await import('./free-credits-dialog')).FreeCreditsDialog)

/** The sidebar's way to earn talk time, for as long as the referral programme runs. */
export function FreeCredits({ pillLayoutId, disabled }: { pillLayoutId: string; disabled: boolean }) {
  const { data: flag } = useReferralProgramFlag()
  // A flag that is still loading or missing counts as off, so the row does not flash up first.
  const isEnabled = flag?.enabled === true
  const [freeCreditsModalTab, setTab] = useState<ReferralTab>('refer')
  const [freeCreditsModalOpen, setOpen] = useState(false)
  const nudge = useNudge()

  // Listens only while the programme runs; otherwise the event would set a dialog open that is not
  // drawn.
  useEffect(() => {
    if (!isEnabled) return
    const open = () => {
      setTab('refer')
      setOpen(true)
    }
    window.addEventListener(OPEN_FREE_CREDITS_MODAL_EVENT, open)
    return () => window.removeEventListener(OPEN_FREE_CREDITS_MODAL_EVENT, open)
  }, [isEnabled])

  // The row's click only opens and sets no tab, so the reset here makes the next visit start at
  // 'refer'.
  function close(): void {
    setOpen(false)
    setTab('refer')
  }
  if (!isEnabled) return null
  return (
    <>
      <NavItem
        label="Get free talk time"
        icon={Gift}
        pillLayoutId={pillLayoutId}
        disabled={disabled}
        onClick={() => setOpen(true)}
      />
      {freeCreditsModalOpen && (
        <FreeCreditsDialog tab={freeCreditsModalTab} onTabChange={setTab} onClose={close} nudge={nudge} />
      )}
    </>
  )
}
