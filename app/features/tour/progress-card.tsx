/*
 * Draws the tour's sidebar card from the tour store: a ring with the count of completed steps, a
 * row for each step, and a footer that starts, skips or ends the tour. The card's only state of
 * its own is whether the list is folded; progress lives in the store, where clicks go as actions
 * and from where changes come back through useTour. Effects keep the card in sight and the
 * keyboard focus on it while the tour is picked or running. Once the current step is completed, a
 * tooltip points at the row of the first open one.
 */
import { AudioLines, BookA, Check, ChevronRight, type LucideIcon, Palette, Zap } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { AutoHeight } from '../../components/auto-height'
import { Ring } from '../../components/ui/ring'
import { LAST_STEP, TOUR_STEPS } from '../../tour/steps'
import { canNavigateTourFreely, stepStatus, useTour } from '../../tour/store'
import { TourTooltip } from '../../tour/tooltip'

const LINK = '-mx-1.5 h-6 min-w-8 rounded-small px-1.5 text-ink-soft hover:bg-ink/5 hover:text-ink'
/**
 * Matched to TOUR_STEPS by position, so a step that is added or moved there needs the same change
 * here. StepRow asserts that an entry exists.
 */
const ICONS: LucideIcon[] = [AudioLines, Palette, BookA, Zap]

/**
 * Divides by the total, so that must not be 0. With 1 of 4 steps the share is 0.25.
 */
const ProgressRing = ({ completed, total }: { completed: number; total: number }) => (
  <Ring
    share={completed / total}
    size={30}
    radius={13}
    strokeWidth={2.5}
    color="var(--color-success)"
    trackColor="var(--color-line-strong)"
  >
    <span className="text-[11px] font-medium tracking-tight text-ink-soft">
      {completed}/{total}
    </span>
  </Ring>
)

/** The card in the sidebar that shows how far the tour is, and leads through it. */
export function TourProgressCard() {
  const tour = useTour()
  const { currentStep, isActive, dismissed, startPromptVisible, pickerVisible, completedSteps } = tour
  // The lowest gap, not the step after the current one: with 0 and 2 completed it is 1. When all
  // are completed it is -1, which the Start button turns into step 0.
  const next = TOUR_STEPS.findIndex((_, index) => !completedSteps.includes(index))
  // Holds between completing a step and moving on, while another step is still open.
  const offersNext = isActive && completedSteps.includes(currentStep) && next !== -1
  const [isCollapsed, setCollapsed] = useState(dismissed)
  // useState reads dismissed only at the first render, so later changes are carried over here. In
  // between, the header may fold and unfold freely.
  useEffect(() => setCollapsed(dismissed), [dismissed])
  useEffect(() => {
    // The tooltip is anchored to a row of the list, which isn't rendered while folded. This effect
    // stands after the one above, so unfolding wins when both run together.
    if (offersNext) setCollapsed(false)
  }, [offersNext])

  const card = useRef<HTMLElement>(null)
  const isAskedFor = pickerVisible || isActive
  // It comes into sight when it is asked for, and as it grows. A window that only offers the tour opens at its top.
  useEffect(() => {
    if (!isAskedFor) return
    const look = () => card.current!.scrollIntoView({ block: 'nearest', behavior: 'instant' })
    // The observer also calls back once when it starts to observe, which does the first scroll.
    // With 'nearest', a card that is already fully in sight stays where it is.
    const observer = new ResizeObserver(look)
    observer.observe(card.current!)
    return () => observer.disconnect()
  }, [isAskedFor])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step takes the button away that led to it.
  useEffect(() => {
    // When the focused button is removed, the focus falls back to the body. Somebody who is typing
    // in a field has the focus there and keeps it.
    if (isAskedFor && document.activeElement === document.body) card.current!.focus({ preventScroll: true })
  }, [isAskedFor, isActive, currentStep])

  function onHeader(): void {
    if (startPromptVisible) tour.startTour()
    else if (dismissed) tour.goToStep(currentStep)
    else setCollapsed((collapsed) => !collapsed)
  }
  return (
    <section
      ref={card}
      tabIndex={-1}
      data-tour-card-anchor=""
      data-own-text=""
      aria-label="Tour"
      className={`no-drag-area scroll-my-1 rounded-card border border-line bg-card p-2 shadow-sm shadow-ink/5 ${
        startPromptVisible ? 'ring-2 ring-accent' : ''
      }`}
    >
      <button
        type="button"
        aria-expanded={!isCollapsed}
        onClick={onHeader}
        className="flex w-full items-center gap-2 rounded-small px-1.5 py-1 text-left font-semibold text-ink-strong"
      >
        <span className="min-w-0 flex-1 truncate">
          {tour.startedManually ? 'Know your Wembrix' : 'Getting started'}
        </span>
        <ProgressRing completed={completedSteps.length} total={TOUR_STEPS.length} />
      </button>
      <AutoHeight>
        {!isCollapsed && (
          <ul className={`space-y-0.5 pt-1 ${startPromptVisible ? 'short:hidden' : ''}`}>
            {TOUR_STEPS.map(({ label }, index) => (
              <StepRow key={label} index={index} label={label} tour={tour} />
            ))}
          </ul>
        )}
      </AutoHeight>
      {!dismissed && (
        <footer className="mt-1 flex h-8 items-center justify-between px-1.5 text-caption font-medium">
          {isActive ? (
            <>
              <button
                type="button"
                className={LINK}
                onClick={currentStep >= LAST_STEP ? tour.exitTour : tour.advanceStep}
              >
                Skip
              </button>
              <button type="button" className={LINK} onClick={tour.exitTour}>
                End
              </button>
            </>
          ) : (
            <button
              type="button"
              onClick={() => (pickerVisible ? tour.goToStep(Math.max(0, next)) : tour.startTour())}
              className="h-7 w-full rounded-pill bg-accent text-ink-strong hover:brightness-105"
            >
              Start Tour
            </button>
          )}
        </footer>
      )}
      {offersNext && (
        <TourTooltip
          active
          targetSelector={`[data-tour-step-anchor="${next}"]`}
          text={`Nice work! Next up: ${TOUR_STEPS[next]!.label}.`}
          action={{ label: `Go to ${TOUR_STEPS[next]!.label}`, onClick: () => tour.goToStep(next) }}
        />
      )}
    </section>
  )
}

interface StepRowProps {
  index: number
  label: string
  tour: ReturnType<typeof useTour>
}

function StepRow({ index, label, tour }: StepRowProps) {
  const status = stepStatus(tour, index)
  const isDone = status === 'done'
  // Without free navigation a done step is locked, and during the tour the open ones are too.
  // Before the tour starts, with step 0 done, row 0 is disabled and row 1 can be clicked.
  const isLocked = !canNavigateTourFreely(tour) && (isDone || tour.isActive)
  const Icon = isDone ? Check : ICONS[index]!
  return (
    <li data-tour-step-anchor={index}>
      <button
        type="button"
        disabled={isLocked}
        aria-current={status === 'active' ? 'step' : undefined}
        onClick={() => tour.goToStep(index)}
        className={`group flex h-9 w-full low:h-8 items-center gap-2.5 rounded-small px-1.5 text-left transition-colors enabled:hover:bg-ink/5 ${
          status === 'active' ? 'bg-accent-soft/45 font-medium text-ink-strong' : 'text-ink-soft'
        }`}
      >
        <span
          className={`grid size-6 shrink-0 place-items-center rounded-[7px] ${
            isDone ? 'bg-success text-white' : 'bg-paper text-accent-strong'
          }`}
        >
          <Icon className="size-3.5" aria-hidden />
        </span>
        <span className={`min-w-0 flex-1 truncate ${isDone ? 'line-through' : ''}`}>{label}</span>
        {!isLocked && (
          <ChevronRight className="size-4 opacity-0 transition-opacity group-hover:opacity-100" aria-hidden />
        )}
      </button>
    </li>
  )
}
