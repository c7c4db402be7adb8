/*
 * Defines what a feature request contains and checks whether a filled-in form is ready to send.
 * The check returns messages for the user, and an empty list means that nothing is lacking. The
 * minimum length of the description is shared with issue reports.
 */
import type { DeviceMetadata } from './device'
import { MIN_DESCRIPTION_LENGTH } from './issue-report'

export const FEATURE_AREAS = [
  { value: 'DICTATION', label: 'Dictation' },
  { value: 'STYLES', label: 'Styles' },
  { value: 'DICTIONARY', label: 'Dictionary' },
  { value: 'WIDGET', label: 'Widget' },
  { value: 'HISTORY', label: 'History' },
  { value: 'SHORTCUTS', label: 'Shortcuts' },
  { value: 'LANGUAGES', label: 'Languages' },
  { value: 'INTEGRATIONS', label: 'Apps & integrations' },
  { value: 'BILLING', label: 'Credits & billing' },
  { value: 'OTHER', label: 'Something else' },
] as const
/**
 * Derived from the list, so a new area there extends the type as well.
 */
export type FeatureArea = (typeof FEATURE_AREAS)[number]['value']

export interface FeatureRequestBody {
  area: FeatureArea
  title: string
  description: string
  workaround?: string
  metadata: DeviceMetadata
}

const MIN_TITLE_LENGTH = 4

interface FeatureFormValues {
  /**
   * Null until the user picks an area.
   */
  area: FeatureArea | null
  title: string
  description: string
}

/** What is still missing before the request can be sent, in the order of the form. */
export function getFeatureRequestBlockers({ area, title, description }: FeatureFormValues): string[] {
  const blockers: string[] = []
  if (!area) blockers.push('Pick which part of Wembrix your idea is about.')
  // Counts after trimming: " Dark " has four characters left and passes, while "UI" padded with
  // spaces fails.
  if (title.trim().length < MIN_TITLE_LENGTH) {
    blockers.push('Add a short title so we know what to call this idea.')
  }
  if (description.trim().length < MIN_DESCRIPTION_LENGTH) {
    blockers.push('Tell us a little more: a sentence or two about what it should do.')
  }
  // Holds one message for each unmet condition, so an untouched form gives three.
  return blockers
}
