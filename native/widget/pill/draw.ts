/*
 * Paints one frame of the pill from the outside in: shadow, dark shape and hairline, then, clipped
 * to the shape, the highlight, glint, mark, label and waveform. The caller passes the current
 * spring values in a PillFrame, and the looks fade into one another because their alphas are
 * products of those values. Places are counted from the pill's end at the screen edge, so both
 * sides share the same code.
 */
import type { Native } from '../../../gjs/native'
import { colors, type } from '../../../shared/design/tokens'
import type { Snapshot } from '../state/snapshot'
import { type Box, drawIcon, roundedBox, setColor, softShadow } from '../ui/paint'
import { inPoints } from '../ui/text-size'
import { CANCEL_AT, HEIGHT, type Part, PEEK_WIDTH, waveBox } from './form'
import { drawWaveform, type Waveform } from './waveform'

const GLINT_INSET = 4

interface PillFrame {
  box: Box
  side: 'left' | 'right'
  state: Snapshot
  wave: Waveform
  label: Native
  /** How far each look has come in, 0 to 1. */
  shown: { mark: number; label: number; taking: number }
  hovered: Part | null
  shadow: boolean
  scale: number
  now: number
}

export function drawPill(context: Native, frame: PillFrame): void {
  const { box, side, shown, wave, hovered, scale } = frame
  const radius = box.height / 2
  /** A place that far from the pill's end at the screen edge. */
  const at = (distance: number) => (side === 'left' ? box.x + distance : box.x + box.width - distance)
  const middle = box.y + box.height / 2

  if (frame.shadow) softShadow(context, box, radius, 14, 0.3)
  roundedBox(context, box, radius)
  setColor(context, colors.inkStrong)
  context.fill()
  // A hairline keeps the shape visible above dark programs.
  roundedBox(
    context,
    { x: box.x + 0.5, y: box.y + 0.5, width: box.width - 1, height: box.height - 1 },
    radius,
  )
  setColor(context, colors.card, 0.24)
  context.setLineWidth(1)
  context.stroke()

  roundedBox(context, box, radius)
  // Parts keep their distance from the edge while the width is still changing, so the label or the
  // cancel button can lie beyond a narrow pill. The clip cuts them off, and it stays set on the
  // context after this function returns.
  context.clip()

  const main = HEIGHT / 2
  // Fades the cancel button out as the work on the words begins: with taking at 1 and thinking at
  // 0.25 it is 0.75.
  const canCancel = shown.taking * (1 - wave.thinking)
  const highlight = (distance: number, alpha: number) => {
    context.arc(at(distance), middle, 14, 0, 2 * Math.PI)
    setColor(context, colors.card, 0.13 * alpha)
    context.fill()
  }
  // At rest both values are 0, so the mark gets no highlight until the label or a take comes in.
  if (hovered === 'main') highlight(main, Math.max(shown.taking, shown.label))
  if (hovered === 'cancel') highlight(CANCEL_AT, canCancel)

  drawGlint(context, frame, middle)
  drawMark(context, frame, at(main), middle)
  if (shown.label > 0.01) drawLabel(context, frame, at, middle)
  if (shown.taking > 0.01) {
    drawWaveform(context, wave, { x: waveBox(box, side).x, y: middle, alpha: shown.taking, now: frame.now })
    const alpha = canCancel * (hovered === 'cancel' ? 1 : 0.6)
    drawIcon(context, 'x', at(CANCEL_AT), middle, { size: 16, color: colors.card, alpha, scale })
  }
}

/** All that is seen of the mark while the pill hides at the edge. */
function drawGlint(context: Native, { box, side, shown, state }: PillFrame, middle: number): void {
  // Full at the peek width of 14, half at 21, gone at 28. Wider pills give a negative value, which
  // the next line turns away.
  const alpha = (1 - shown.mark) * (1 - (box.width - PEEK_WIDTH) / PEEK_WIDTH)
  if (alpha < 0.01) return
  const x = side === 'left' ? box.x + box.width - GLINT_INSET : box.x + GLINT_INSET
  roundedBox(context, { x: x - 1, y: middle - 8, width: 2, height: 16 }, 1)
  setColor(context, modeColor(state), alpha)
  context.fill()
}

/**
 * A blocked dictation outranks the mode.
 */
const modeColor = ({ dictationBlocked, widgetMode }: Snapshot): string =>
  dictationBlocked ? colors.inkFaint : widgetMode === 'pro' ? colors.pro : colors.basic

function drawMark(context: Native, { shown, state, wave, scale }: PillFrame, x: number, y: number): void {
  const { dictationBlocked } = state
  const color = modeColor(state)
  const size = dictationBlocked ? 18 : 24
  // The three icons share one place, and their alphas add up to shown.mark when it is 1. With
  // taking at 0.5 and thinking at 0.25 they are 0.5, 0.375 and 0.125.
  const idle = shown.mark * (1 - shown.taking)
  drawIcon(context, dictationBlocked ? 'lock' : 'mark', x, y, { size, color, alpha: idle, scale })
  const stop = shown.taking * (1 - wave.thinking)
  drawIcon(context, 'stop', x, y, { size: 20, color: colors.card, alpha: stop, scale })
  const shaping = shown.taking * wave.thinking
  drawIcon(context, 'sparkles', x, y, { size: 16, color: colors.accent, alpha: shaping, scale })
}

function drawLabel(
  context: Native,
  { label, shown, side, hovered, scale }: PillFrame,
  at: (distance: number) => number,
  y: number,
): void {
  const [width, height] = label.get_pixel_size()
  const alpha = shown.label * (hovered === 'label' ? 1 : 0.82)
  const near = HEIGHT - 2
  const chevron = { size: 14, color: colors.inkFaint, alpha, scale }
  // The text reads from left to right on both sides, with the arrow behind it.
  const start = side === 'left' ? at(near) : at(near + width + 18)
  context.moveTo(start, y - height / 2)
  setColor(context, colors.card, alpha)
  label.show(context)
  drawIcon(context, 'chevron-down', start + width + 10, y + 1, chevron)
}

/**
 * Pango reads quotes as part of a family name, so those that CSS needs are taken out.
 */
export const LABEL_FONT = `${type.family.replaceAll('"', '')} Medium ${inPoints(13)}`
