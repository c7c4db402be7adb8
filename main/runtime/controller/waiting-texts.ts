import type { RuntimeClock, TimerHandle } from '../../../shared/clock'
import { spacesAround } from '../../../shared/text/spacing'
import type { FocusedApp } from '../../ipc/schemas'
import type { SystemIntegration } from '../ports'
import { buildManualPasteToastMessage } from '../texts/errors'
import type { WidgetPresenter } from '../widget/presenter'
import { copyText } from './clipboard'

/** By then a program has what was pasted into it, and the clipboard holds again what it held before. */
const CLIPBOARD_BACK_MS = 1000

export interface WaitingText {
  text: string
  /** What another style is made from. */
  raw: string
  /** What stood around the cursor when it was spoken. */
  screenContext: Promise<string> | null
  /** The style that the text has; null for the words as spoken. */
  toneId: string | null
  uid: string
  /** The app that it was for. */
  app: FocusedApp | null
  /** It was selected in a program, and not spoken. */
  isSelected?: boolean
}

interface Deps {
  clock: RuntimeClock
  system: Pick<SystemIntegration, 'platform' | 'offerText' | 'followText'>
  presenter: Pick<WidgetPresenter, 'showReadyCard' | 'releaseReadyCard' | 'cardClosed' | 'isAtRest'>
  run(source: string, task: Promise<unknown>): void
}

export type WaitingTexts = ReturnType<typeof createWaitingTexts>

/** A letter or a list stands in lines of its own. */
const HAS_LINES = /\n|^([-*•]|\d+[.)])\s/

const joined = (texts: readonly WaitingText[]): string =>
  texts.reduce((all, { text }, index) => {
    const previous = texts[index - 1]?.text
    if (previous === undefined) return text
    const hasLines = HAS_LINES.test(previous) || HAS_LINES.test(text)
    return all + (hasLines ? '\n' : spacesAround(text, { before: previous, after: '' }).before) + text
  }, '')

/** Whether both are the same text in two styles: only the later one waits. */
const isVersionOf = (one: WaitingText, other: WaitingText): boolean =>
  one.uid === other.uid || (one.isSelected === true && other.isSelected === true && one.raw === other.raw)

/**
 * The texts that found no field. One card and the clipboard hold them all, in their order, until somebody pastes them
 * or closes the card.
 */
export function createWaitingTexts({ clock, system, presenter, run }: Deps) {
  let texts: readonly WaitingText[] = []
  /** What is wrong with them in every style. */
  let footerText: string | null = null
  let isCopied = true
  /** Their card stays until something else takes its place, but does not come back. */
  let isPasted = false
  let isAtRest = false
  let timer: TimerHandle | undefined

  function show(options: { footerText: string | null; toneUpdate?: true }): void {
    const toneId = texts[0]?.toneId ?? null
    presenter.showReadyCard(joined(texts), {
      fallbackToast: buildManualPasteToastMessage(null, system.platform),
      activeToneId: texts.every((text) => text.toneId === toneId) ? toneId : null,
      ...options,
    })
    if (isPasted) presenter.releaseReadyCard()
  }

  function offer(next: readonly WaitingText[], toneUpdate?: true): void {
    texts = next
    isCopied = false
    isPasted = false
    show({ footerText, toneUpdate })
  }

  return {
    add(text: WaitingText, footer: string | null = null): void {
      const earlier = isPasted ? [] : texts.filter((other) => !isVersionOf(other, text))
      footerText = footer ?? (earlier.length > 0 ? footerText : null)
      offer([...earlier, text])
    },

    /** The last change of style wins, and so does a text that comes meanwhile: then this one is over. */
    beginChange(): { texts: readonly WaitingText[]; isOver(): boolean } {
      const own = [...texts]
      texts = own
      return { texts: own, isOver: () => texts !== own }
    },
    changed: (next: readonly WaitingText[]) => offer(next, true),
    /** What the clipboard holds stays there: it may be something else by now. */
    notChanged: (reason: string) => show({ footerText: reason, toneUpdate: true }),

    cardClosed(text: string): void {
      if (presenter.cardClosed(text)) texts = []
    },
    pasted(): void {
      isPasted = true
      presenter.releaseReadyCard()
    },

    /** Called at each render. While somebody dictates, the clipboard belongs to the text that is on its way. */
    watch(): void {
      const wasAtRest = isAtRest
      isAtRest = presenter.isAtRest()
      if (!isAtRest) return clock.clearTimeout(timer)
      if (!isCopied) {
        isCopied = true
        run('copy-waiting-texts', copyText(system, joined(texts)))
      } else if (!wasAtRest && texts.length > 0 && !isPasted) {
        timer = clock.setTimeout(() => run('follow-waiting-texts', system.followText()), CLIPBOARD_BACK_MS)
      }
    },
    dispose(): void {
      clock.clearTimeout(timer)
      texts = []
      isCopied = true
      isAtRest = false
    },
  }
}
