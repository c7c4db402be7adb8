// The one shape at the screen's edge: a mark at rest, the voice while it listens.

import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import Pango from 'gi://Pango?version=1.0'
import PangoCairo from 'gi://PangoCairo?version=1.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import type { Snapshot } from '../state/snapshot'
import { createFrames } from '../ui/frames'
import { type Box, setColor } from '../ui/paint'
import { createWindow, isComposited, keepInPlace, type Point, workArea } from '../ui/screen'
import { cutTo } from '../ui/shape'
import { advance, springAt } from '../ui/spring'
import { roomFor } from '../ui/text-size'
import { drawPill, LABEL_FONT } from './draw'
import { boxOf, type Form, formOf, HEIGHT, type Part, partAt, waveBox } from './form'
import { type PillLook, pillLook } from './look'
import { createNarrator } from './narrator'
import { watchPresses } from './press'
import { advanceWaveform, createWaveform } from './waveform'

/** Large enough for every form with its shadow: the window itself never changes its size. */
const CANVAS = { width: 300, height: 96 }
/** A little below the middle of the screen, where few programs put anything that matters. */
const HEIGHT_ON_SCREEN = 0.46
const LONGEST_LABEL = 130
/** With large letters, too, the pill has to stay on its canvas. */
const WIDEST_LABEL = 195
/** The hand may leave for a moment without the pill folding up under it. */
const LINGER_MS = 260

interface Deps {
  onToggle(): void
  onStop(): void
  onCancel(): void
  onStyles(): void
  onMenu(): void
  onHover(hovered: boolean): void
  onDrag(): void
  onPlacement(side: 'left' | 'right'): void
  /** It stands somewhere else now: what hangs from it has to follow. */
  onMoved(): void
}

export function createPill(deps: Deps) {
  const window = createWindow(Gtk.WindowType.POPUP)
  window.set_title('Wembrix')
  window.set_default_size(CANVAS.width, CANVAS.height)
  window.get_style_context().add_class('wembrix')
  const area = new Gtk.DrawingArea()
  const { BUTTON_PRESS_MASK, BUTTON_RELEASE_MASK, POINTER_MOTION_MASK } = Gdk.EventMask
  const { ENTER_NOTIFY_MASK, LEAVE_NOTIFY_MASK } = Gdk.EventMask
  area.add_events(
    BUTTON_PRESS_MASK | BUTTON_RELEASE_MASK | POINTER_MOTION_MASK | ENTER_NOTIFY_MASK | LEAVE_NOTIFY_MASK,
  )
  window.add(area)
  const narrator = createNarrator(area)

  const label = Pango.Layout.new(area.get_pango_context())
  label.set_font_description(Pango.FontDescription.from_string(LABEL_FONT))
  label.set_ellipsize(Pango.EllipsizeMode.END)

  let state: Snapshot | null = null
  let attention = false
  let look: PillLook = 'hidden'
  let side: 'left' | 'right' = 'right'
  /** A point on the monitor that it stands on; the main one until it has been anywhere else. */
  let whereabouts: Point | undefined
  let hovered = false
  let part: Part | null = null
  let leaving: number | undefined
  let now = 0

  const wave = createWaveform()
  const form = formOf('hidden', 0)
  const size = { width: springAt(form.width), height: springAt(form.height), inset: springAt(form.inset) }
  const shown = { mark: springAt(0), label: springAt(0), taking: springAt(0) }
  const thinking = springAt(0)
  const away = { x: springAt(0), y: springAt(0) }

  const frames = createFrames(area, (seconds, time) => {
    now = time
    const geometry = [size.width, size.height, size.inset, away.x, away.y]
    const changing = geometry.map((spring) => advance(spring, seconds)).includes(true)
    const fading = [...Object.values(shown), thinking].map((spring) => advance(spring, seconds, 0.004))
    wave.thinking = thinking.value
    const voice = advanceWaveform(wave, seconds)
    if (changing) place()
    if (changing || fading.includes(true)) {
      area.queue_draw()
    } else {
      // Most frames of a take: only the bars are drawn anew.
      const { x, y, width, height } = waveBox(box(), side)
      area.queue_draw_area(x, y, width, height)
    }
    const moving = changing || fading.includes(true) || voice || look === 'processing'
    if (!moving) {
      cut()
      if (look === 'hidden') window.hide()
    }
    return moving
  })

  area.connect('draw', (_: unknown, context: Native) => {
    if (!state) return false
    if (hovered && !isComposited()) fillGap(context)
    drawPill(context, {
      box: box(),
      side,
      state,
      wave,
      label: {
        get_pixel_size: () => label.get_pixel_size(),
        show: (on: Native) => PangoCairo.show_layout(on, label),
      },
      shown: { mark: shown.mark.value, label: shown.label.value, taking: shown.taking.value },
      hovered: part,
      shadow: isComposited(),
      scale: area.get_scale_factor(),
      now,
    })
    context.$dispose()
    return false
  })

  const box = () => boxOf(currentForm(), side, CANVAS)
  const currentForm = (): Form => ({
    width: size.width.value,
    height: size.height.value,
    inset: size.inset.value,
  })

  function home(): { x: number; y: number } {
    const screen = workArea(whereabouts)
    return {
      x: side === 'left' ? screen.x : screen.x + screen.width - CANVAS.width,
      y: Math.round(screen.y + screen.height * HEIGHT_ON_SCREEN - CANVAS.height / 2),
    }
  }

  function place(): void {
    const { x, y } = home()
    window.move(Math.round(x + away.x.value), Math.round(y + away.y.value))
    cut()
  }

  function cut(): void {
    const shape = box()
    cutTo(window, shape, shape.height / 2, hovered ? gap() : undefined)
  }

  /** Between the pill and the screen edge, where a mouse stops that is thrown at the pill. */
  function gap(): Box {
    const { x, y, width, height } = box()
    // Half a pixel here would leave out the last one at the edge.
    const middle = Math.round(x + width / 2)
    return side === 'left'
      ? { x: 0, y, width: middle, height }
      : { x: middle, y, width: CANVAS.width - middle, height }
  }

  /** What the mouse can touch is seen without a compositor: the pill hangs from the screen edge then. */
  function fillGap(context: Native): void {
    const { x, y, width, height } = gap()
    setColor(context, colors.inkStrong)
    context.rectangle(x, y, width, height)
    context.fill()
  }

  function isInGap(): boolean {
    const pointer = window.get_display().get_default_seat().get_pointer()
    const [, x, y] = window.get_window().get_device_position(pointer)
    const { x: from, width } = gap()
    return x >= from && x < from + width && Math.abs(y - CANVAS.height / 2) <= HEIGHT / 2
  }

  function refresh(): void {
    if (!state) return
    look = pillLook(state, { hovered: hovered || presses.isHeld(), attention })
    const [labelWidth] = label.get_pixel_size()
    const target = formOf(look, labelWidth)
    size.width.target = target.width
    size.height.target = target.height
    size.inset.target = target.inset
    const taking = look === 'recording' || look === 'processing'
    shown.mark.target = look === 'hidden' || look === 'peek' ? 0 : 1
    shown.label.target = look === 'open' ? 1 : 0
    shown.taking.target = taking ? 1 : 0
    thinking.target = look === 'processing' ? 1 : 0
    if (look !== 'hidden' && !window.get_visible()) {
      place()
      window.show_all()
      cut()
    }
    area.queue_draw()
    if (window.get_visible()) frames.wake()
  }

  function partUnder(x: number): Part {
    const shape = box()
    const distance = side === 'left' ? x - shape.x : shape.x + shape.width - x
    return partAt(look, distance, shape.width)
  }

  function setHovered(next: boolean): void {
    clearTimeout(leaving)
    if (next === hovered) return
    hovered = next
    if (!next) part = null
    deps.onHover(next)
    refresh()
  }

  function leave(): void {
    clearTimeout(leaving)
    leaving = setTimeout(() => (isInGap() ? leave() : setHovered(false)), LINGER_MS)
  }

  area.connect('enter-notify-event', () => setHovered(true))
  area.connect('leave-notify-event', leave)
  const presses = watchPresses(area, {
    partUnder,
    onClick: click,
    onMenu: deps.onMenu,
    onDragStart: deps.onDrag,
    onDrag: drag,
    onDrop: drop,
  })
  // Connected after the drag, which moves the pill under the mouse.
  area.connect('motion-notify-event', (_: unknown, event: Native) => {
    const [, x] = event.get_coords()
    const next = partUnder(x)
    if (next !== part) {
      part = next
      area.queue_draw()
    }
  })

  function drag(x: number, y: number): void {
    Object.assign(away.x, springAt(x))
    Object.assign(away.y, springAt(y))
    place()
  }

  /** The pill glides home, to the side of the screen that it was let go on. */
  function drop(): void {
    const before = home()
    const shape = box()
    const x = before.x + away.x.value + shape.x
    const y = before.y + away.y.value
    const centre = { x: x + shape.width / 2, y: y + CANVAS.height / 2 }
    const screen = workArea(centre)
    const next = centre.x < screen.x + screen.width / 2 ? 'left' : 'right'
    const isOtherSide = next !== side
    whereabouts = centre
    side = next
    const after = home()
    away.x.value = x - (after.x + box().x)
    away.y.value = y - after.y
    if (isOtherSide) deps.onPlacement(next)
    deps.onMoved()
    away.x.target = 0
    away.y.target = 0
    refresh()
  }

  function click(on: Part): void {
    if (look === 'processing') return
    if (look === 'recording') {
      if (on === 'cancel') deps.onCancel()
      else if (on === 'main') deps.onStop()
      return
    }
    if (on === 'label') deps.onStyles()
    else deps.onToggle()
  }

  keepInPlace(window, () => {
    place()
    refresh()
  })

  function update(next: Snapshot): void {
    const moved = state?.widgetPlacement !== next.widgetPlacement && side !== next.widgetPlacement
    state = next
    narrator.follow(next)
    if (moved) {
      side = next.widgetPlacement
      place()
    }
    label.set_text(next.toneLabel, -1)
    label.set_width(-1)
    const longest = Math.min(roomFor(LONGEST_LABEL), WIDEST_LABEL)
    if (label.get_pixel_size()[0] > longest) label.set_width(longest * Pango.SCALE)
    refresh()
  }

  /** The voice changes all the time, and so comes without the rest of the state. */
  function hear(samples: readonly number[]): void {
    wave.samples = samples
    if (window.get_visible()) frames.wake()
  }

  return {
    update,
    hear,
    /** Something else points at the pill, so it must be there. */
    setAttention(next: boolean): void {
      if (attention === next) return
      attention = next
      refresh()
    },
    /** Moves to the monitor that a window is on, but not away from the hand that clicks it. */
    standBeside({ x, y, width, height }: Box): void {
      if (hovered) return
      whereabouts = { x: x + width / 2, y: y + height / 2 }
      place()
      deps.onMoved()
    },
    side: () => side,
    /** Its place on the screen at rest. */
    place(): Box {
      const { x, y } = home()
      const shape = boxOf(formOf('rest', 0), side, CANVAS)
      return { ...shape, x: x + shape.x, y: y + shape.y }
    },
    raise: () => window.get_window()?.raise(),
  }
}
