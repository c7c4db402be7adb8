// What comes before everything else: the desktop, a way to end, and the one folder that no other copy may use.
// Keep what this file imports small.

import { createLinuxPlatform } from '../platform/linux'
import { settings } from '../shared/build-settings'
import { giveUp, muteConsole, quitOnSignals, surviveStrayErrors } from './shell/process'
import { createShellState } from './shell/state'
import { createUserData } from './shell/user-data'

export const platform = createLinuxPlatform({
  releases: { feedUrl: settings.releaseFeedUrl, publicKey: settings.releasePublicKey },
})
const { app } = platform
export const state = createShellState(platform)

app.onBeforeQuit(state.setQuittingFlag)
if (app.isPackaged) muteConsole()
surviveStrayErrors()
quitOnSignals(platform, state)

// Two cores must not share one database. The one that runs is told why this one was started.
export const ensureUserDataPath = createUserData(app)
try {
  ensureUserDataPath()
  if (!(await app.takeSingleInstanceLock())) app.exit(0)
} catch (error) {
  await giveUp(platform, error)
}
