// The first file that runs. The desktop takes as long to start as the core's code takes to load, so the one is
// started before the other is loaded.

import { platform } from './foundation'
import { giveUp } from './shell/process'

export { platform }

await import('./index').catch((error) => giveUp(platform, error))
