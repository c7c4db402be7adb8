// The first file that runs. The desktop takes as long to start as the core's code takes to load, so the one is
// started before the other is loaded.

import { giveUp } from './shell/process'

export { platform } from './foundation'

await import('./index').catch(giveUp)
