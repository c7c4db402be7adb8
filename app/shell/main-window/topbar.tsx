/*
 * Draws the bar with the tour button, the output language, the remaining talk time and the switch
 * between Basic and Pro. The mode comes from `useLocalTranscription`, and the switch asks that
 * same hook for the opposite one, so the labels, the hint and the talk time follow the mode in
 * force and not the click. The talk time reads its balance by itself and shows a placeholder until
 * both mode and balance are known.
 */
import { Zap } from 'lucide-react'
import { memo } from 'react'
import { PRO_NEEDS_CREDITS_MESSAGE } from '../../../shared/account/access'
import { talkTimeLeft } from '../../../shared/credits/balance'
import { formatTalkTime, PRO_CREDIT_MULTIPLIER } from '../../../shared/credits/talk-time'
import { Button } from '../../components/ui/button'
import { Tooltip } from '../../components/ui/tooltip'
import { useSidebarUsageState } from '../../dictation/credit-balance'
import { useLanguageChoice } from '../../dictation/language/language-choice'
import { LanguageSelect } from '../../dictation/language/language-select'
import { useLocalTranscription } from '../../dictation/mode-switch'
import { isEverydayTranscriptionMode } from '../../dictation/transcription-mode'
import { useTourCardVisible, useTourStore } from '../../tour/store'

/**
 * Five minutes. The comparison is strict: 300 seconds still has the normal colour, 299 is shown as
 * danger, and so is zero or less.
 */
const LOW_TALK_TIME_SECONDS = 300

/** The bar above every page. It is not drawn anew when another page is opened. */
export const Topbar = memo(function Topbar() {
  const { mode, isModeReady, cloudModeDisabled, switchMode } = useLocalTranscription()
  const [language, chooseLanguage] = useLanguageChoice()
  const isTourCardVisible = useTourCardVisible()
  const isBasic = isEverydayTranscriptionMode(mode)
  // Locks only the way from Basic to Pro; from Pro the way back to Basic stays open. A disabled
  // button takes no pointer events here, so the tooltip hangs on the span around it and can still
  // tell why the switch is off.
  const isLocked = isBasic && cloudModeDisabled
  const switchHint = isBasic
    ? `Switch to Pro Mode · ${PRO_CREDIT_MULTIPLIER}× usage`
    : 'Switch to Basic Mode · 1× usage'

  return (
    // In large type the balance stays whole, and what the sidebar says as well makes room for it.
    <header className="@container flex h-12 shrink-0 items-center justify-end gap-3 px-5 text-caption">
      {!isTourCardVisible && (
        <Button look="ghost" size="small" className="min-w-0 shrink!" onClick={useTourStore.openTourPicker}>
          <span className="truncate">Know your Wembrix</span>
        </Button>
      )}
      <LanguageSelect
        value={language}
        onChange={chooseLanguage}
        tooltip={`Change Output Language${language && ` (${language})`}`}
      />
      <TalkTime isBasic={isBasic} isReady={isModeReady} />
      <span className="shrink-0 rounded-pill bg-ink/5 px-2.5 py-1 font-medium text-ink-soft @max-xl:hidden">
        {isBasic ? 'English only' : 'Multilingual'}
      </span>
      <Tooltip text={isLocked ? PRO_NEEDS_CREDITS_MESSAGE : switchHint}>
        <span className="flex shrink-0 rounded-pill">
          <button
            type="button"
            role="switch"
            aria-checked={!isBasic}
            aria-label={isBasic ? 'Switch to Pro Mode' : 'Switch to Basic Mode'}
            disabled={!isModeReady || isLocked}
            onClick={() => void switchMode(isBasic ? 'soniox' : 'macos-speech')}
            className="group flex h-7 w-12 rounded-pill bg-edge p-0.5 transition-colors disabled:pointer-events-none disabled:opacity-50 aria-checked:bg-ink-strong"
          >
            <span className="grid size-6 place-items-center rounded-full bg-card text-ink-soft shadow-sm transition duration-200 group-aria-checked:translate-x-5 group-aria-checked:bg-pro group-aria-checked:text-ink-strong">
              <Zap className="size-3.5 fill-current" aria-hidden />
            </span>
          </button>
        </span>
      </Tooltip>
    </header>
  )
})

/**
 * The balance is read here and not in `Topbar`, so a change of the balance needs only this text to
 * be drawn anew.
 */
function TalkTime({ isBasic, isReady }: { isBasic: boolean; isReady: boolean }) {
  const balance = useSidebarUsageState()
  // Kept as a number because the colour is chosen by comparing seconds; it becomes text only when
  // it is drawn. The count may mean nothing before the check below, which returns the placeholder
  // first.
  const seconds = talkTimeLeft(balance, isBasic ? 'everyday' : 'pro')
  // A balance that is not known yet must not be shown as an empty one.
  if (!isReady || !balance.initialized)
    return <span className="h-4 w-20 animate-pulse rounded-small bg-line" />
  return (
    <span className="shrink-0 whitespace-nowrap text-ink-soft">
      <strong
        className={`font-semibold tabular-nums ${seconds < LOW_TALK_TIME_SECONDS ? 'text-danger' : 'text-ink-strong'}`}
      >
        {formatTalkTime(seconds)}
      </strong>{' '}
      left
    </span>
  )
}
