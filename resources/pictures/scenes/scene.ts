import { RESTING } from '../monkey/arm'
import { monkey } from '../monkey/monkey'
import type { Hand, Pose } from '../monkey/pose'
import { group, type Point } from '../paint'

/** Animated pictures are 440 by 330 units; everything stands on their lower edge. */
export const WIDTH = 440
export const HEIGHT = 330

/**
 * What moves should move for a moment and then rest: each frame in which an outline changes costs ten kilobytes,
 * one in which only a mouth or a line of text does costs next to nothing.
 */
export interface Scene {
  seconds: number
  /** The moment that is seen first: one at rest, which tells the whole story. */
  opens: number
  /** So many seconds longer it stays than it is drawn, so that one can read beside it. */
  stays?: number
  /** The picture at a time; at `seconds` it is the same as at 0. */
  draw: (time: number) => string
}

/** The character on the ground, leaving room for what it works with. */
export const figure = (x: number, pose: Pose, size = 0.9): string =>
  group(`translate(${x} ${HEIGHT - 4}) scale(${size})`, monkey(pose))

/** On its way from one place of a hand to another. */
export function reaching(from: Hand, to: Hand, way: number): Hand {
  const between = (a: number, b: number) => a + (b - a) * way
  const point = ([x, y]: Point = [0, 0], [toX, toY]: Point = [0, 0]): Point => [
    between(x, toX),
    between(y, toY),
  ]
  return {
    at: point(from.at, to.at),
    elbow: point(from.elbow, to.elbow),
    turn: between(from.turn ?? 0, to.turn ?? 0),
    shape: (way > 0.45 ? to : from).shape ?? 'paw',
  }
}

export const fromRest = (to: Hand, way: number): Hand => reaching(RESTING, to, way)
