// Text that could not be put where it belongs: it waits here, on the clipboard, and may still change its style.

import Gtk from 'gi://Gtk?version=3.0'
import Pango from 'gi://Pango?version=1.0'
import type { Native } from '../../../gjs/native'
import { holdsOfferedText } from '../../../gjs/x11/selection'
import { colors } from '../../../shared/design/tokens'
import { createThumbs, type Verdict } from '../feedback/thumbs'
import { buildStyleList } from '../menus/styles'
import { createExcerpt } from '../ui/excerpt'
import { createIcon } from '../ui/paint'
import { closeButton, column, row, setClass, stretch, text, withClass } from '../ui/parts'
import type { Card } from './card'

export type ReadyCard = Extract<Card, { kind: 'ready' }>

const WIDTH = 292
/** Ends within a style, so that it shows when more follow. */
const LIST_HEIGHT = 212
/** The core answers with thanks that take the card's place, so whoever picks reasons gets time for more than one. */
const PICKING_MS = 1200
/** Texts that go to a program pass through the clipboard, and are gone from it by then. */
const PASSING_MS = 1000

interface ReadyActions {
  close(): void
  chooseTone(toneId: string): void
  rate(verdict: Verdict): void
}

export function buildReadyCard(first: ReadyCard, actions: ReadyActions) {
  const excerpt = createExcerpt(WIDTH)
  const toneName = new Gtk.Label({ ellipsize: Pango.EllipsizeMode.END, maxWidthChars: 24 })
  const arrow = createIcon('chevron-down', { size: 14, color: colors.inkSoft })
  const chip = withClass(new Gtk.Button({ canFocus: false, valign: Gtk.Align.CENTER }), 'chip')
  chip.add(row([toneName, arrow], 5))
  const list = new Gtk.Box()
  list.set_no_show_all(true)
  // The list takes the text's place: a card that grew beyond the screen would have to jump.
  const showList = (open: boolean) => {
    list.set_visible(open)
    excerpt.holder.set_visible(!open)
    if (open) thumbs.reasons.hide()
  }
  chip.connect('clicked', () => showList(!list.get_visible()))

  const close = closeButton(actions.close)
  close.set_valign(Gtk.Align.START)
  const title = text('', 'title')
  const hint = text('Copied. Press Ctrl+V where it belongs.', 'caption')
  const head = row([stretch(column([title, hint], 1)), close])
  let isClosed = false
  const tellWhere = (isOnClipboard: boolean) => {
    if (isClosed) return
    title.set_text(isOnClipboard ? 'Ready to paste' : 'Saved to History')
    hint.set_visible(isOnClipboard)
  }
  // The card changes when something else is copied: Ctrl+V would paste that.
  const clipboard = Gtk.Clipboard.get('CLIPBOARD')
  let looking: number | undefined
  const lookSoon = () => {
    clearTimeout(looking)
    looking = setTimeout(() => void holdsOfferedText().then(tellWhere), PASSING_MS)
  }
  const watch = clipboard.connect('owner-change', lookSoon)
  title.connect('destroy', () => {
    isClosed = true
    clearTimeout(looking)
    clipboard.disconnect(watch)
  })
  let picking: number | undefined
  const thumbs = createThumbs({
    onVerdict(verdict) {
      showList(false)
      clearTimeout(picking)
      if (verdict.issues.length === 0) return actions.rate(verdict)
      picking = setTimeout(() => actions.rate(verdict), PICKING_MS)
    },
  })
  // These stand above all that changes its height, so that they don't move away under the mouse.
  const choices = row([chip, stretch(), thumbs.buttons], 8)
  const warning = text('', 'caption', WIDTH)
  warning.set_no_show_all(true)
  const content = column([head, choices, thumbs.reasons, list, excerpt.holder, warning], 12)

  function update(card: ReadyCard): void {
    warning.set_text(card.footer ?? '')
    warning.set_visible(card.footer !== null)
    excerpt.setText(card.title)
    const active = card.tones.find(({ id }) => id === card.activeToneId)
    toneName.set_text(active?.label ?? 'Style')
    chip.set_visible(card.tones.length > 0)
    setClass(excerpt.holder, 'working', false)
    for (const child of list.get_children()) list.remove(child)
    const tones: Native = buildStyleList({
      options: card.tones,
      activeId: card.activeToneId,
      width: WIDTH,
      tallest: LIST_HEIGHT,
      onPick(toneId) {
        showList(false)
        if (toneId === card.activeToneId) return
        // The dots stay until the core says that the text has the new style.
        toneName.set_text(`${card.tones.find(({ id }) => id === toneId)?.label ?? 'Style'}…`)
        setClass(excerpt.holder, 'working', true)
        actions.chooseTone(toneId)
      },
    })
    tones.show_all()
    list.add(tones)
    showList(false)
  }
  update(first)
  tellWhere(true)
  lookSoon()

  return { content, update }
}
