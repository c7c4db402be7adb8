// Where the user is, for a text that comes later.

import type { Operations } from '../protocol'
import { frontProgram } from './program'

export function createPlaces(): Pick<Operations, 'notePlace' | 'hasMovedOn'> {
  return {
    notePlace() {
      const program = frontProgram()
      return program && { window: program.window }
    },
    hasMovedOn: (place) => frontProgram()?.window !== place.window,
  }
}
