import type { Point } from '../paint'

/**
 * All measures are the character's own: it sits on the ground at (0, 0) and is some 300 units high. Hands are told
 * as [outwards, downwards], so that both sides read alike.
 */
export interface Hand {
  at: Point
  /** How far the elbow stands off the straight way from the shoulder. */
  elbow?: Point
  /** Degrees outwards from fingers that point up. */
  turn?: number
  shape?: 'paw' | 'open' | 'point' | 'thumb'
}

export interface Pose {
  /** Where it looks, from -1 to 1. */
  look?: Point
  tilt?: number
  /** Above 1 it stretches. */
  stretch?: number
  eyes?: 'open' | 'happy' | 'closed'
  /** Closes open eyes for a moment. */
  blinks?: boolean
  /** 0 smiles with closed lips, 1 laughs or speaks widely. */
  mouth?: number
  /** A round mouth in place of a wide one. */
  rounded?: boolean
  left?: Hand
  right?: Hand
  /** From -1 to 1. */
  tail?: number
  /** The side that the tail curls up on. */
  tailSide?: 1 | -1
  /** What both hands hold: it lies between them and the body. */
  lap?: string
  /** The arms pass before the head in place of behind it. */
  before?: boolean
}
