import { ipcSchemas } from './registry'

/** Declared for pages that no longer ask. */
const UNSERVED = [
  'widget-review-before-insert-get',
  'widget-review-before-insert-set',
  'opik-track-transcript',
  'db-tone-usage-count-unknown-package',
]

/** The channels that the core answers, in the order of the alphabet. */
export const SERVED_CHANNELS = Object.keys(ipcSchemas)
  .filter((channel) => !UNSERVED.includes(channel))
  .toSorted()
