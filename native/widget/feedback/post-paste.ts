// The small question after a text went in by itself.

import type { Keyboard } from '../ui/comment'
import { createComment } from '../ui/comment'
import { closeButton, column, row, stretch, text } from '../ui/parts'
import { createThumbs, type Verdict } from './thumbs'

const WIDTH = 262

interface Options {
  keyboard: Keyboard
  onFeedback(feedback: Verdict & { comment?: string }): void
  /** Someone said that the text is right: nothing is left to ask. */
  onDone(): void
  onClose(): void
}

export function buildPostPaste({ keyboard, onFeedback, onDone, onClose }: Options) {
  let verdict: Verdict | null = null
  const tell = () => {
    if (!verdict) return
    const comment = writing.comment()
    onFeedback(comment && !verdict.isAccurate ? { ...verdict, comment } : verdict)
  }
  const writing = createComment({
    placeholder: 'Tell us what went wrong…',
    width: WIDTH,
    keyboard,
    onChange: tell,
    onSubmit: onClose,
  })
  const thumbs = createThumbs({
    onVerdict(next) {
      verdict = next
      tell()
      if (next.isAccurate) onDone()
    },
  })
  thumbs.reasons.pack_start(writing.field, false, false, 4)
  writing.field.show_all()
  const head = row(
    [stretch(text('Did that come out right?', 'strong')), thumbs.buttons, closeButton(onClose)],
    4,
  )
  return { content: column([head, thumbs.reasons], 10), release: writing.release }
}
