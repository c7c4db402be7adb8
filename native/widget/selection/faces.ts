// What the selection bubble shows in each of its states.

import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import { createExcerpt } from '../ui/excerpt'
import { createIcon } from '../ui/paint'
import { button, closeButton, column, note, row, stretch, text, withClass } from '../ui/parts'
import { roomFor } from '../ui/text-size'

/**
 * The two buttons that can be highlighted as the one to try; the style and settings buttons keep a
 * fixed look.
 */
export type Action = 'polish' | 'voice'

const RESULT_WIDTH = 280

/** Small enough to stand beside a text without covering it. */
export function triggerFace(hint: string | null): Native {
  const spark = createIcon('spark', { size: 14, color: colors.pro })
  // An empty hint counts as none, just like null: the spark then stands alone.
  return hint ? row([spark, text(hint, 'caption light')], 6) : row([spark])
}

interface ActionsOptions {
  toneLabel: string
  /** What the set-up or the tour wants to be tried now. */
  coached: Action | null
  /** What the trigger has said, on which the mouse rests. */
  hint: string | null
  onPolish(): void
  onStyles(): void
  onVoice(): void
  onExplain(): void
}

/**
 * Builds the four buttons and leaves every decision to the caller: the rest pattern gathers the
 * callbacks in `on`, and each button passes its own one on.
 */
export function actionsFace({ toneLabel, coached, hint, ...on }: ActionsOptions): Native {
  const isVoiceCoached = coached === 'voice'
  const look = (action: Action) => (coached === action ? 'tool coached' : 'tool')
  // Spread first in each button, so that a colour given after it wins: polish ends up with
  // `colors.pro`, while styles and voice keep `colors.card`.
  const dark = { size: 14, color: colors.card }
  const polish = button({
    ...dark,
    icon: 'spark',
    color: colors.pro,
    label: `Polish · ${toneLabel}`,
    look: look('polish'),
    onClick: on.onPolish,
  })
  const styles = button({
    ...dark,
    icon: 'chevron-down',
    name: 'Choose a style',
    look: 'tool',
    onClick: on.onStyles,
  })
  // The hint replaces the label only while voice is coached. With polish coached, or a null or
  // empty hint, the button reads "Say a change".
  const voice = button({
    ...dark,
    icon: 'mic',
    label: (isVoiceCoached && hint) || 'Say a change',
    look: look('voice'),
    onClick: on.onVoice,
  })
  const explain = button({
    ...dark,
    icon: 'settings',
    color: colors.inkFaint,
    name: 'About this bubble',
    look: 'tool',
    onClick: on.onExplain,
  })
  // A click on the hint does what it says.
  return row(isVoiceCoached ? [voice, polish, styles, explain] : [polish, styles, voice, explain], 2)
}

/** Says what is being done, or listened for. */
export function busyFace(label: string, onStop?: () => void): Native {
  const size = roomFor(14)
  const spinner = new Gtk.Spinner({ active: true, widthRequest: size, heightRequest: size })
  const parts = [withClass(spinner, 'spinner'), text(label, 'caption light')]
  // The bubble passes `onStop` only while it listens; during polishing there is just the spinner
  // and the words.
  if (onStop)
    parts.push(button({ icon: 'stop', color: colors.card, name: 'Stop', look: 'tool', onClick: onStop }))
  return row(parts, 8)
}

export function messageFace(message: string, onClose: () => void): Native {
  return row([note(message, 'caption light', 40), closeButton(onClose, colors.inkFaint)], 8)
}

interface ResultOptions {
  toneLabel: string
  polished: string
  onReplace(): void
  onClose(): void
}

/**
 * `onReplace` carries no text: the caller has bound the whole polished string to it, so what gets
 * pasted doesn't depend on what the excerpt shows.
 */
export function resultFace({ toneLabel, polished, onReplace, onClose }: ResultOptions): Native {
  const excerpt = createExcerpt(RESULT_WIDTH)
  excerpt.setText(polished)
  const head = row([stretch(text(toneLabel, 'strong')), closeButton(onClose)])
  const replace = button({ label: 'Replace', look: 'primary', onClick: onReplace })
  return column([head, excerpt.holder, row([stretch(), replace])], 10)
}

interface ExplanationOptions {
  onKeep(): void
  onTurnOff(): void
}

/**
 * The bubble sets no timer for this face, so it stays until one of the buttons is pressed or
 * another selection is offered. Both answers go through the settings message and close the bubble.
 */
export function explanationFace({ onKeep, onTurnOff }: ExplanationOptions): Native {
  const words = text('Select text anywhere to polish it, or to say what should change.', 'body', 240)
  const buttons = row(
    [
      button({ label: 'Keep it', look: 'primary', onClick: onKeep }),
      button({ label: 'Turn off', look: 'secondary', onClick: onTurnOff }),
    ],
    8,
  )
  return column([words, buttons], 10)
}
