// Which question stands below the pill. A survey that goes away for whatever reason must say so: the core asks
// it again only after it has heard that.

import type { Send } from '../bridge/lines'
import type { Native } from '../native'
import type { Keyboard } from '../ui/comment'
import { row, text } from '../ui/parts'
import type { Stack } from '../ui/stack'
import { createSurface } from '../ui/surface'
import { buildPostPaste } from './post-paste'
import { buildSurvey, type SurveyKind } from './survey'

/** Long enough to read the thanks. */
const THANKS_MS = 1600
/** Nobody has to answer the small question: it leaves when it was overlooked. */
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
  let closeQuestion: (() => void) | null = null

  function open({ content, release }: { content: Native; release(): void }, onClosed: () => void): void {
    close?.()
    const surface = createSurface({ content, writes: true, onResize: stack.layout })
    // Above all that may come and go meanwhile: it must stay under the mouse.
    stack.add(surface, 'first')
    close = () => {
      close = null
      release()
      stack.remove(surface)
      onClosed()
      onChange()
    }
    onChange()
  }

  function thank(): void {
    close?.()
    const surface = createSurface({
      content: row([text('Thanks for your feedback', 'body')]),
      look: 'dark',
      padding: 12,
      onResize: stack.layout,
    })
    stack.add(surface)
    setTimeout(() => stack.remove(surface), THANKS_MS)
  }

  function showPostPaste(): void {
    let leaving: number | undefined
    const leaveAfter = (ms: number) => {
      clearTimeout(leaving)
      leaving = setTimeout(() => close?.(), ms)
    }
    const question = buildPostPaste({
      keyboard,
      onFeedback(feedback) {
        send('transcription-feedback', { ...feedback, surface: 'main-widget' })
      },
      onTouch: () => leaveAfter(FORGOTTEN_MS),
      onClose: () => close?.(),
    })
    open(question, () => clearTimeout(leaving))
    closeQuestion = close
    leaveAfter(OVERLOOKED_MS)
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
      onClose: () => close?.(),
    })
    open(survey, () => send(`${kind}-dismissed`))
  }

  return {
    showPostPaste,
    showSurvey,
    isShown: () => close !== null,
    close: () => close?.(),
    /** The question is about the last text: once another take begins, the answer would be taken for that one's. */
    takeBegins(): void {
      if (close === closeQuestion) close?.()
    },
  }
}
