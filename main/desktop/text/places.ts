import type { AccessibilityText } from './accessibility'
import type { Place } from './addon-types'

/** A text takes its time: words belong where the cursor stood when they were spoken, and nowhere else. */
export function createPlaces(accessibility: Pick<AccessibilityText, 'loadMacAxAddon'>) {
  return {
    /** Where a text would go now; null when that can't be told. */
    notePlace: async (): Promise<Place | null> =>
      (await accessibility.loadMacAxAddon()?.notePlace?.()) ?? null,
    /** Whether a text would go somewhere else by now, or take the place of another one than was selected there. */
    hasMovedOn: async (place: Place | null, selected?: string): Promise<boolean> =>
      (place && (await accessibility.loadMacAxAddon()?.hasMovedOn?.(place, selected))) ?? false,
  }
}
