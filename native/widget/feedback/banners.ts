// Which question stands below the pill. A survey that goes away for whatever reason must say so: the core asks
// it again only after it has heard that.

import type { Native } from '../../../gjs/native'
import type { Send } from '../lines'
import type { Keyboard } from '../ui/comment'
import type { Stack } from '../ui/stack'
import { createSurface, type Surface } from '../ui/surface'
import { createToast } from '../ui/toast'
import { buildPostPaste } from './post-paste'
import { buildSurvey, type SurveyKind } from './survey'

/** Long enough to read the thanks. */
const THANKS_MS = 1600
const THANKS_CHARACTERS = 30
/** Nobody has to answer: a question that was overlooked leaves. */
const OVERLOOKED_MS = 15_000
/** Someone who began to answer may think about it. */
const FORGOTTEN_MS = 60_000

interface Deps {
  stack: Stack
  send: Send
  keyboard: Keyboard
  onChange(): void
}

export function createBanners({ stack, send, keyboard, onChange }: Deps) {
  let close: (() => void) | null = null
  let leaving: number | undefined
  const thanks = createToast({ stack, characters: THANKS_CHARACTERS })
  /** To be called when someone begins to answer. */
  let touch = () => {}

  function open({ content, release }: { content: Native; release(): void }, onClosed = () => {}): void {
    close?.()
    const surface = createSurface({ content, writes: true, onResize: stack.layout })
    stack.add(surface)
    close = () => {
      close = null
      clearTimeout(leaving)
      release()
      stack.remove(surface)
      onClosed()
      onChange()
    }
    leaveAfter(OVERLOOKED_MS, surface)
    touch = () => leaveAfter(FORGOTTEN_MS, surface)
    onChange()
  }

  function leaveAfter(ms: number, surface: Surface): void {
    clearTimeout(leaving)
    leaving = setTimeout(() => (surface.hasPointer() ? leaveAfter(ms, surface) : close?.()), ms)
  }

  function thank(): void {
    close?.()
    thanks.show('Thanks for your feedback')
    setTimeout(() => thanks.show(null), THANKS_MS)
  }

  function showPostPaste(): void {
    open(
      buildPostPaste({
        keyboard,
        onFeedback(feedback) {
          send('transcription-feedback', { ...feedback, surface: 'main-widget' })
        },
        onTouch: () => touch(),
        onClose: () => close?.(),
      }),
    )
  }

  function showSurvey(kind: SurveyKind): void {
    const survey = buildSurvey({
      kind,
      keyboard,
      onAnswer(value, comment) {
        const answer = kind === 'csat' ? { rating: value } : { score: value }
        send(`${kind}-feedback`, comment ? { ...answer, comment } : answer)
        thank()
      },
      onTouch: () => touch(),
      onClose: () => close?.(),
    })
    open(survey, () => send(`${kind}-dismissed`))
  }

  return {
    showPostPaste,
    showSurvey,
    isShown: () => close !== null,
    close: () => close?.(),
    /** Questions are about what was dictated before, and a take needs its place for cards of its own. */
    takeBegins: () => close?.(),
  }
}
