// Everything that moves follows a spring: it can be sent elsewhere at any moment without a jump.

import Gtk from 'gi://Gtk?version=3.0'
import { motion } from '../../../shared/design/tokens'

interface Spring {
  value: number
  velocity: number
  target: number
}

export const springAt = (value: number): Spring => ({ value, velocity: 0, target: value })

const STEP = 1 / 240

/** Whether the user has asked the desktop for less motion. */
const prefersStillness = (): boolean => !Gtk.Settings.get_default().gtk_enable_animations

/** Moves the spring by that many seconds. Answers whether it still moves. */
export function advance(spring: Spring, seconds: number, precision = 0.05): boolean {
  if (prefersStillness()) {
    const isElsewhere = spring.value !== spring.target
    Object.assign(spring, springAt(spring.target))
    return isElsewhere
  }
  const { stiffness, damping, mass } = motion.spring
  // A frame that comes late must not make the spring overshoot, so time passes in short steps.
  for (let left = Math.min(seconds, 0.1); left > 0; left -= STEP) {
    const step = Math.min(left, STEP)
    const force = -stiffness * (spring.value - spring.target) - damping * spring.velocity
    spring.velocity += (force / mass) * step
    spring.value += spring.velocity * step
  }
  const resting =
    Math.abs(spring.value - spring.target) < precision && Math.abs(spring.velocity) < precision * 20
  if (resting) {
    spring.value = spring.target
    spring.velocity = 0
  }
  return !resting
}
