import { monkey, type Pose } from '../monkey'
import { group } from '../paint'

/** Animated pictures are 440 by 330 units; everything stands on their lower edge. */
export const WIDTH = 440
export const HEIGHT = 330

export interface Scene {
  seconds: number
  /** The picture at a time; at `seconds` it is the same as at 0. */
  draw: (time: number) => string
}

/** The character on the ground, leaving room for what it works with. */
export const figure = (x: number, pose: Pose, size = 0.9): string =>
  group(`translate(${x} ${HEIGHT - 3}) scale(${size})`, monkey(pose))
