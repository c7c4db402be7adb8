/*
 * Runs the tour's last step on top of the account page: it scrolls to the two modes, puts a
 * spotlight on them and shows the closing words. One flag, `isReady`, ends this part; it is set by
 * the "Finish tour" button or by the event that the mode has changed, and it turns the spotlight
 * off and opens the final dialog. The step is marked as done, and the tour left, only from that
 * dialog.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { PRO_CREDIT_MULTIPLIER } from '../../../shared/credits/talk-time'
import { resource } from '../../components/resource'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import { LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT } from '../../dictation/transcription-mode'
import { TourSpotlight } from '../../tour/spotlight'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTourStore } from '../../tour/store'
import { TOUR_DIM_AREA_SELECTOR, useTourTargetRect } from '../../tour/target-rect'

const MODE_SWITCH_SELECTOR = '[data-tour-target="account-mode-switch"]'
const MODE_CARDS_SELECTOR = '[data-tour-target="account-mode-cards"]'
/**
 * Space on each side of the closing words. For an area 900 wide that starts at 200, the box is
 * centred on 650 and asks for a width of 868, which its `max-w-md` class then caps.
 */
const EDGE_MARGIN = 16

/** Scrolls to the cards of the two modes, once they are there. */
function useScrollToModes(): void {
  useEffect(() => {
    const scroll = () => {
      // The switch is taken when both are in the page, and the cards only when it is not. The
      // spotlight below lists them the other way round.
      const modes =
        document.querySelector(MODE_SWITCH_SELECTOR) ?? document.querySelector(MODE_CARDS_SELECTOR)
      modes?.scrollIntoView({ block: 'start', behavior: 'instant' })
      return modes !== null
    }
    // If nothing is there yet, each change in the page tries again. The first success ends the
    // observing, so later changes do not pull the page back from where the user has scrolled.
    if (scroll()) return
    const elements = new MutationObserver(() => scroll() && elements.disconnect())
    elements.observe(document.body, { childList: true, subtree: true })
    return () => elements.disconnect()
  }, [])
}

/** The tour's last step: it shows the two modes on the account page itself, and says some last words. */
export function TourExploreModesScreen({ accountPage }: { accountPage: ReactNode }) {
  const [isReady, setReady] = useState(false)
  const area = useTourTargetRect(!isReady, TOUR_DIM_AREA_SELECTOR)
  useScrollToModes()
  useEffect(() => {
    // Setting the flag again has no effect, so the mode may change more than once.
    const onModeChanged = () => setReady(true)
    window.addEventListener(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, onModeChanged)
    return () => window.removeEventListener(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, onModeChanged)
  }, [])

  function finish(): void {
    // The dialog's button and its `onClose` both lead here, so the step is marked as done either
    // way.
    useTourStore.markStepDone(TOUR_STEP_INDEX.tryWembrix)
    useTourStore.exitTour()
  }
  return (
    <>
      {accountPage}
      {/* The first of these elements is brought to the middle, where the words at the bottom of the window do not
          cover it. */}
      <TourSpotlight active={!isReady} targetSelector={[MODE_CARDS_SELECTOR, MODE_SWITCH_SELECTOR]} />
      {area && (
        <div
          data-own-text=""
          className="no-drag-area fixed bottom-6 z-40 max-w-md -translate-x-1/2 animate-appear rounded-card bg-ink-strong p-4 text-center text-white shadow-xl"
          style={{ left: area.left + area.width / 2, width: area.width - 2 * EDGE_MARGIN }}
        >
          <p>
            <b>Two modes, one wallet.</b> Basic is free at 1× usage for daily use. Switch to Pro for the best
            accuracy at {PRO_CREDIT_MULTIPLIER}× usage. You only pay for the time you dictate.
          </p>
          <button
            type="button"
            onClick={() => setReady(true)}
            className="mt-3 rounded-pill bg-accent px-5 py-1.5 font-medium text-ink-strong hover:brightness-105"
          >
            Finish tour
          </button>
        </div>
      )}
      <TourReadyDialog open={isReady} onFinish={finish} />
    </>
  )
}

/**
 * Renders nothing until it is opened. The visible heading is hidden from screen readers, because
 * the dialog is given the same words as its title.
 */
export function TourReadyDialog({ open, onFinish }: { open: boolean; onFinish(): void }) {
  if (!open) return null
  return (
    <Dialog
      title="You're all set!"
      hideTitle
      closeButton={false}
      onClose={onFinish}
      className="flex h-fit w-[560px] items-center gap-6 overflow-hidden pl-8"
    >
      <div className="py-8">
        <p className="text-display font-semibold text-ink-strong" aria-hidden>
          You're all set!
        </p>
        <p className="mt-2 text-lead text-ink-soft">Dictate, polish, and write faster in every app.</p>
        <Button size="large" className="mt-6" onClick={onFinish}>
          Start Using Wembrix
        </Button>
      </div>
      <img
        src={resource('icons/all-set-monkey.svg')}
        alt=""
        draggable={false}
        className="mt-auto h-56 shrink-0 self-end"
      />
    </Dialog>
  )
}
