// One question with a scale, and room for a few words.

import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import { createComment, type Keyboard } from '../ui/comment'
import { drawIcon } from '../ui/paint'
import { button, closeButton, column, row, setClass, stretch, text, withClass, withWidth } from '../ui/parts'
import { roomFor } from '../ui/text-size'

const WIDTHS = { csat: 276, nps: 322 }

export type SurveyKind = 'csat' | 'nps'

interface Options {
  kind: SurveyKind
  keyboard: Keyboard
  onAnswer(value: number, comment: string): void
  /** Someone is answering. */
  onTouch(): void
  onClose(): void
}

const QUESTIONS = {
  csat: 'How do you like Wembrix so far?',
  nps: 'Would you recommend Wembrix to a friend?',
}

export function buildSurvey({ kind, keyboard, onAnswer, onTouch, onClose }: Options) {
  let value: number | null = null

  function pick(next: number): void {
    value = next
    more.show()
    onTouch()
  }
  function submit(): void {
    if (value !== null) onAnswer(value, writing.comment())
  }

  const writing = createComment({
    placeholder: 'Anything you want to add?',
    width: WIDTHS[kind],
    keyboard,
    onChange: onTouch,
    onSubmit: submit,
  })
  const send = row([stretch(), button({ label: 'Send', look: 'primary', onClick: submit })])
  const more = column([writing.field, send], 10)
  more.show_all()
  more.set_no_show_all(true)
  more.hide()

  const head = row([stretch(text(QUESTIONS[kind], 'title')), closeButton(onClose)])
  const scale = kind === 'csat' ? buildStars(pick) : buildScores(pick)
  const content = withWidth(column([head, scale, more], 12), WIDTHS[kind])
  return { content, release: writing.release }
}

function buildStars(onPick: (rating: number) => void): Native {
  let rating = 0
  let hovered = 0
  const stars = [1, 2, 3, 4, 5].map((value) => {
    const room = roomFor(34)
    const area = new Gtk.DrawingArea({ widthRequest: room, heightRequest: room })
    area.connect('draw', (_: unknown, context: Native) => {
      const lit = value <= (hovered || rating)
      drawIcon(context, lit ? 'starred' : 'star', room / 2, room / 2, {
        size: roomFor(28),
        scale: area.get_scale_factor(),
        stroke: 1.6,
        color: lit ? '#E9BE3F' : colors.inkFaint,
      })
      context.$dispose()
      return false
    })
    const star = withClass(new Gtk.Button({ canFocus: false }), 'plain')
    star.add(area)
    star.get_accessible().set_name(value === 1 ? '1 star' : `${value} stars`)
    star.connect('enter-notify-event', () => light(value))
    star.connect('leave-notify-event', () => light(0))
    star.connect('clicked', () => {
      rating = value
      onPick(value)
      light(0)
    })
    return star
  })
  function light(next: number): void {
    hovered = next
    for (const star of stars) star.queue_draw()
  }
  const line = row(stars, 8)
  line.set_halign(Gtk.Align.CENTER)
  return line
}

function buildScores(onPick: (score: number) => void): Native {
  const scores: Native[] = Array.from({ length: 11 }, (_, score) => {
    const item = withClass(new Gtk.Button({ label: String(score), canFocus: false }), 'score')
    item.connect('clicked', () => {
      for (const other of scores) setClass(other, 'chosen', other === item)
      onPick(score)
    })
    return item
  })
  const ends = row([stretch(text('Not likely', 'caption')), text('Very likely', 'caption')])
  const scale = row(scores, 3)
  scale.set_homogeneous(true)
  return column([scale, ends], 6)
}
