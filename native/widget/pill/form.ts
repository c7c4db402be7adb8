// Sizes of the pill's forms, and where its parts are. Distances count from the screen edge inwards, so that
// both sides of the screen are one case.

import type { Box } from '../ui/paint'
import type { PillLook } from './look'
import { WAVE_WIDTH } from './waveform'

export const HEIGHT = 40
export const PEEK_WIDTH = 14
/** The room that each button takes. */
const BUTTON = 38
const WAVE_PADDING = 4
const LABEL_PADDING = 32

export interface Form {
  width: number
  height: number
  /** From the screen edge to the pill; below zero part of it lies outside. */
  inset: number
}

const RESTING: Form = { width: HEIGHT, height: HEIGHT, inset: 12 }
const TAKING: Form = { ...RESTING, width: 2 * BUTTON + WAVE_WIDTH + 2 * WAVE_PADDING }
/** The middle of the button that gives a take up. */
export const CANCEL_AT = TAKING.width - HEIGHT / 2
/** A take that is being worked on can't be given up any more, so there is no button for it. */
const PROCESSING: Form = { ...TAKING, width: TAKING.width - BUTTON + 2 * WAVE_PADDING }

export function formOf(look: PillLook, labelWidth: number): Form {
  switch (look) {
    case 'hidden':
      return { width: 12, height: HEIGHT, inset: -16 }
    // As tall as at rest: on its way to the edge the pill only gets narrower. Reaches the very last pixel, where a
    // mouse that is thrown to the edge stops.
    case 'peek':
      return { width: PEEK_WIDTH, height: HEIGHT, inset: -PEEK_WIDTH / 2 }
    case 'rest':
      return RESTING
    case 'open':
      return { ...RESTING, width: HEIGHT + labelWidth + LABEL_PADDING }
    case 'recording':
      return TAKING
    case 'processing':
      return PROCESSING
  }
}

export type Part = 'main' | 'label' | 'cancel' | 'wave'

/** What lies that far from the pill's end at the screen edge. */
export function partAt(look: PillLook, distance: number, width: number): Part {
  if (distance <= BUTTON) return 'main'
  if (look === 'processing') return 'wave'
  if (look !== 'recording') return 'label'
  return distance >= width - BUTTON ? 'cancel' : 'wave'
}

export function boxOf(form: Form, side: 'left' | 'right', canvas: { width: number; height: number }): Box {
  const { width, height, inset } = form
  const x = side === 'left' ? inset : canvas.width - inset - width
  return { x, y: (canvas.height - height) / 2, width, height }
}

/** Where the voice is drawn in a pill that takes. */
export function waveBox(pill: Box, side: 'left' | 'right'): Box {
  const inset = BUTTON + WAVE_PADDING
  const x = side === 'left' ? pill.x + inset : pill.x + pill.width - inset - WAVE_WIDTH
  return { ...pill, x, width: WAVE_WIDTH }
}
