// Cards that say one thing and offer one thing to do about it.

import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import type { IconName } from '../ui/icons'
import { badge, button, closeButton, column, row, stretch, text, withClass } from '../ui/parts'
import type { Card } from './card'

const TEXT_WIDTH = 212

/**
 * The functions are called without their object, so they must not rely on `this`.
 */
export interface CardActions {
  close(): void
  openSettings(section: string): void
  stopRecording(): void
  runAction(actionId: string): void
}

interface Face {
  icon: IconName
  tint: string
  color: string
}

const PRO: Face = { icon: 'wallet', tint: 'pro', color: '#8A6D10' }
const BASIC: Face = { icon: 'voice', tint: 'basic', color: '#3D6482' }
const EMPTY: Face = { icon: 'wallet', tint: 'danger', color: colors.danger }
const CALM: Face = { icon: 'voice', tint: '', color: colors.accentStrong }

/**
 * Keyed by the variant that cardOf copies from the snapshot. The key is a plain string, so a
 * variant that is not listed compiles, and faceOf gives it the PRO face.
 */
const CREDITS: Record<string, Face> = {
  low: PRO,
  out: EMPTY,
  negative: EMPTY,
  'free-out': PRO,
  everyday: BASIC,
}

function faceOf(card: Card): Face {
  switch (card.kind) {
    case 'credits':
      return CREDITS[card.variant] ?? PRO
    case 'action':
      // The spread makes a copy: CALM is shared by other cards and must keep its own icon.
      return { ...CALM, icon: 'book-open' }
    case 'notice':
      return card.section === 'history' ? { ...CALM, icon: 'clock' } : CALM
    default:
      return CALM
  }
}

/**
 * Lays out a badge, a column of words and the close button side by side. Ready cards are excluded
 * by type because they have their own builder, which also lets buttonsOf do without a default
 * case.
 */
export function buildPlainCard(card: Exclude<Card, { kind: 'ready' }>, actions: CardActions): Native {
  const { icon, tint, color } = faceOf(card)
  const words = [text(card.title, 'title', TEXT_WIDTH)]
  if (card.footer) words.push(text(card.footer, 'body', TEXT_WIDTH))
  if (card.kind === 'credits' && card.note) {
    const note = text(card.note, 'note')
    note.set_halign(Gtk.Align.START)
    note.set_margin_top(6)
    words.push(note)
  }
  // A notice without a label has no buttons. The row is left out then, and its margin with it.
  const buttons = buttonsOf(card, actions)
  if (buttons.length > 0) {
    const line = row(buttons, 8)
    line.set_margin_top(10)
    words.push(line)
  }
  const close = closeButton(actions.close)
  close.set_valign(Gtk.Align.START)
  return withClass(row([badge(icon, tint, color), stretch(column(words, 3)), close], 12), 'card')
}

function buttonsOf(card: Exclude<Card, { kind: 'ready' }>, actions: CardActions): Native[] {
  // Wraps a button's action so that the card closes after it. The action runs first; if it throws,
  // the card stays open.
  const does = (run: () => void) => () => {
    run()
    actions.close()
  }
  const primary = (label: string, run: () => void) => button({ label, look: 'primary', onClick: does(run) })
  switch (card.kind) {
    case 'credits':
      return [primary('Top up', () => actions.openSettings('account'))]
    case 'reminder':
      // Has nothing to do but close the card, which the wrapper does.
      return [
        primary('Keep going', () => {}),
        button({ label: 'Stop', look: 'secondary', onClick: does(actions.stopRecording) }),
      ]
    case 'action':
      return [primary(card.button, () => actions.runAction(card.actionId))]
    case 'notice': {
      const { button: label, section } = card
      // Without a section the button just closes the card.
      return label ? [primary(label, () => section && actions.openSettings(section))] : []
    }
  }
}
