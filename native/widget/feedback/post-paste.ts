// The small question after a text went in by itself.

import { createComment, type Keyboard } from '../ui/comment'
import { button, closeButton, column, row, stretch, text } from '../ui/parts'
import { createThumbs, type Verdict } from './thumbs'

const WIDTH = 262

interface Options {
  keyboard: Keyboard
  /** Called once, when the question goes away after it was answered. */
  onFeedback(feedback: Verdict & { comment?: string }): void
  /** Someone is answering. */
  onTouch(): void
  onClose(): void
}

export function buildPostPaste({ keyboard, onFeedback, onTouch, onClose }: Options) {
  let verdict: Verdict | null = null
  const writing = createComment({
    placeholder: 'Tell us what went wrong…',
    width: WIDTH,
    keyboard,
    onChange: onTouch,
    onSubmit: onClose,
  })
  const thumbs = createThumbs({
    onVerdict(next) {
      verdict = next
      onTouch()
      if (next.isAccurate) onClose()
    },
  })
  thumbs.reasons.pack_start(writing.field, false, false, 4)
  const done = row([stretch(), button({ label: 'Done', look: 'primary', onClick: onClose })])
  thumbs.reasons.pack_start(done, false, false, 0)
  for (const part of [writing.field, done]) part.show_all()
  const head = row(
    [stretch(text('Did that come out right?', 'strong')), thumbs.buttons, closeButton(onClose)],
    4,
  )

  function release(): void {
    writing.release()
    if (!verdict) return
    const comment = writing.comment()
    onFeedback(comment && !verdict.isAccurate ? { ...verdict, comment } : verdict)
  }

  return { content: column([head, thumbs.reasons], 10), release }
}
