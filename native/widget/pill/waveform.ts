// The voice as bars: each syllable rises in the middle and runs outwards, so that one sees oneself speak.

import cairo from 'gi://cairo'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import { setColor } from '../ui/paint'

const BAR_COUNT = 28
const HALF = BAR_COUNT / 2
/** From one bar to the next, in whole pixels, or every bar is blurred in its own way. */
const PITCH = 4
const BAR_WIDTH = 2
/** How long the loudest bar is, without its round ends. */
const LONGEST_REACH = 24

export const WAVE_WIDTH = BAR_COUNT * PITCH

/** Time that a syllable takes from one bar to the next. */
const RIPPLE_SECONDS = 0.028
const RISE_SECONDS = 0.03
const FALL_SECONDS = 0.12
const SILENCE = 0.03
/** As an ear does, the bars get used to a loud voice, so that its syllables can still be told apart. */
const HABIT_SECONDS = 1.2
const HABIT_SHARE = 0.45

export interface Waveform {
  /** What the core measured last, oldest first. */
  samples: readonly number[]
  /** How loud it was, newest first: one value for each step away from the middle. */
  loudness: number[]
  sinceStep: number
  /** How loud it has been for a while. */
  habit: number
  /** Heights as drawn, 0 to 1. */
  bars: number[]
  /** 0 draws the voice, 1 the wave of a take that is being worked on. */
  thinking: number
}

export const createWaveform = (): Waveform => ({
  samples: [],
  loudness: new Array(HALF).fill(0),
  sinceStep: 0,
  habit: 0,
  bars: new Array(BAR_COUNT).fill(0),
  thinking: 0,
})

/** Moves the bars on. Answers whether there is still anything to see. */
export function advanceWaveform(wave: Waveform, seconds: number): boolean {
  const mean = wave.samples.reduce((sum, sample) => sum + sample, 0) / Math.max(1, wave.samples.length)
  // Close to the microphone every bar is at its limit; the power brings the differences back.
  const power = mean <= SILENCE ? 0 : mean ** 1.5
  wave.habit += (power - wave.habit) * (1 - Math.exp(-seconds / HABIT_SECONDS))
  const loud = power * (1 - HABIT_SHARE * wave.habit)
  for (wave.sinceStep += Math.min(seconds, 0.5); wave.sinceStep >= RIPPLE_SECONDS; ) {
    wave.sinceStep -= RIPPLE_SECONDS
    wave.loudness.unshift(loud)
    wave.loudness.length = HALF
  }

  let moving = loud > 0 || wave.loudness.some((value) => value > 0)
  for (let index = 0; index < BAR_COUNT; index++) {
    const steps = Math.floor(Math.abs(index - (BAR_COUNT - 1) / 2))
    const texture = 0.6 + 0.4 * (wave.samples[index] ?? 0)
    const goal = (wave.loudness[steps] ?? 0) * texture
    const bar = wave.bars[index] ?? 0
    const next = bar + (goal - bar) * (1 - Math.exp(-seconds / (goal > bar ? RISE_SECONDS : FALL_SECONDS)))
    wave.bars[index] = Math.abs(next - goal) < 0.004 ? goal : next
    if (wave.bars[index] !== goal) moving = true
  }
  return moving
}

export function drawWaveform(
  context: Native,
  wave: Waveform,
  { x, y, alpha, now }: { x: number; y: number; alpha: number; now: number },
): void {
  context.setLineWidth(BAR_WIDTH)
  context.setLineCap(cairo.LineCap.ROUND)
  for (let index = 0; index < BAR_COUNT; index++) {
    const fromMiddle = Math.abs(index - (BAR_COUNT - 1) / 2) / HALF
    const swell = 0.5 + 0.5 * Math.sin(now * 5.2 - index * 0.33)
    const thought = (0.1 + 0.45 * swell ** 3) * (1 - fromMiddle ** 2)
    const voice = (wave.bars[index] ?? 0) * (1 - 0.45 * fromMiddle ** 2)
    const level = voice * (1 - wave.thinking) + thought * wave.thinking
    const reach = (LONGEST_REACH * level) / 2
    context.moveTo(x + (index + 0.5) * PITCH, y - reach)
    context.lineTo(x + (index + 0.5) * PITCH, y + reach)
    // The ends fade out, as if the voice went on beyond the pill.
    const brightness = 0.45 + 0.55 * Math.min(1, level * 2.5)
    setColor(context, colors.accent, alpha * brightness * (1 - 0.7 * fromMiddle ** 3))
    context.stroke()
  }
}
