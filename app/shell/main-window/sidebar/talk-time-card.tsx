import { useQueryClient } from '@tanstack/react-query'
import { memo, useEffect, useState } from 'react'
import { billingMode, talkTimeLeft } from '../../../../shared/credits/balance'
import { formatTalkTime, PRO_CREDIT_MULTIPLIER } from '../../../../shared/credits/talk-time'
import { userKeys } from '../../../api/account/keys'
import { WalletIcon } from '../../../components/illustrations'
import { useSidebarUsageState } from '../../../dictation/credit-balance'
import { useLocalTranscription } from '../../../dictation/mode-switch'
import { isEverydayTranscriptionMode } from '../../../dictation/transcription-mode'
import {
  ACCOUNT_OPEN_TAB_KEY,
  ACCOUNT_TAB_CHANGED_EVENT,
  OPEN_ACCOUNT_PLAN_EVENT,
  type PageKey,
} from '../../../navigation/navigation'
import { remember } from '../../../storage'
import { ModeToggle } from './mode-toggle'

interface TalkTimeCardProps {
  firstName: string | undefined
  isAccountOpen: boolean
  /** Whether the card of the tour stands above this one, and needs room in a low window. */
  isBesideTour: boolean
  onSelect(key: PageKey): void
}

/**
 * Shows the talk time that is left in the mode in force, and leads to the plan. In large type only its name has room; the
 * rest stands above the page as well. It is not drawn anew when another page is opened.
 */
export const TalkTimeCard = memo(function TalkTimeCard({
  firstName,
  isAccountOpen,
  isBesideTour,
  onSelect,
}: TalkTimeCardProps) {
  const balance = useSidebarUsageState()
  const { mode, isModeReady, cloudModeDisabled, switchMode } = useLocalTranscription()
  const openPlan = useOpenPlan(isAccountOpen, onSelect)

  const isBasic = isEverydayTranscriptionMode(mode)
  // A balance that is not known yet must not be shown as an empty one.
  const isLoading = !isModeReady || !balance.initialized
  const talkTime = formatTalkTime(talkTimeLeft(balance, billingMode(mode)))
  const [owner, title] = firstName ? [firstName, '’s talk time'] : ['Your', ' talk time']
  const [folded, foldedName] = isBesideTour
    ? ['short:hidden', 'short:py-1.5']
    : ['shortest:hidden', 'shortest:py-1.5']
  const isOverdrawn = isBasic ? balance.dailyRemaining < 0 : balance.isOverdrawn

  return (
    <div className="no-drag-area relative rounded-card border border-line bg-card shadow-sm shadow-ink/5 transition-shadow hover:shadow-md">
      <button
        type="button"
        aria-label={isLoading ? owner + title : `${owner}${title}, ${talkTime} left`}
        onClick={openPlan}
        className="absolute inset-0 rounded-card"
      />
      <div
        className={`pointer-events-none relative flex items-center gap-2 pt-3 pr-3 pl-4 text-caption font-medium text-ink-soft ${foldedName}`}
      >
        <WalletIcon className="size-[15px] shrink-0" />
        <span className="flex min-w-0 flex-1">
          <span className="truncate">{owner}</span>
          <span className="shrink-0 whitespace-pre">{title}</span>
        </span>
        <ModeToggle
          isBasic={isBasic}
          isReady={isModeReady}
          isLocked={isBasic && cloudModeDisabled && balance.walletCredits <= 0}
          onToggle={() => void switchMode(isBasic ? 'soniox' : 'macos-speech')}
        />
      </div>
      <p className={`pointer-events-none relative flex h-10 items-center gap-1.5 px-4 ${folded}`}>
        {isLoading ? (
          <>
            <span className="h-5 w-20 animate-pulse rounded-small bg-line" />
            <span className="h-4 w-7 animate-pulse rounded-small bg-line" />
          </>
        ) : (
          <>
            <strong
              className={`text-title font-semibold tracking-[-0.02em] ${isOverdrawn ? 'text-danger' : 'text-ink-strong'}`}
            >
              {talkTime}
            </strong>
            <span className="translate-y-0.5 text-ink-soft">left</span>
          </>
        )}
      </p>
      <p
        className={`pointer-events-none relative mt-1 h-7 rounded-b-[15px] px-4 text-caption leading-7 font-medium transition-colors ${folded} ${
          isLoading ? 'animate-pulse bg-line' : isBasic ? 'bg-accent-soft text-ink' : 'bg-ink-strong text-pro'
        }`}
      >
        {!isLoading && (isBasic ? 'Basic · 1× usage' : `Pro · ${PRO_CREDIT_MULTIPLIER}× usage`)}
      </p>
    </div>
  )
})

function useOpenPlan(isAccountOpen: boolean, onSelect: (key: PageKey) => void): () => void {
  const cache = useQueryClient()
  const [accountTab, setAccountTab] = useState('plan')
  useEffect(() => {
    const onChanged = (event: Event) => {
      const { detail } = event as CustomEvent<string | null>
      if (detail) setAccountTab(detail)
    }
    window.addEventListener(ACCOUNT_TAB_CHANGED_EVENT, onChanged)
    return () => window.removeEventListener(ACCOUNT_TAB_CHANGED_EVENT, onChanged)
  }, [])

  return () => {
    if (isAccountOpen && accountTab === 'plan') return
    void cache.invalidateQueries({ queryKey: userKeys.usage(), refetchType: 'all' })
    // An account page that is opened by this click reads the key; one that is open already hears the event.
    remember(ACCOUNT_OPEN_TAB_KEY, 'plan')
    onSelect('account')
    const openTab = () => window.dispatchEvent(new CustomEvent(OPEN_ACCOUNT_PLAN_EVENT))
    openTab()
    requestAnimationFrame(openTab)
  }
}
