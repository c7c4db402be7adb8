// The maker's other products under the same account, and what can be done with each on this device.

import { webSiteUrl } from '../../../shared/build-settings'
import type { UserApps } from '../account/clients'
import { useUserApps } from '../account/hooks'
import { useInstalledPackageIds } from './installed'
import { useNotesUnlock } from './notes-unlock'

export const NOTES_APP_ID = 'notes'
/**
 * Only products listed here can be offered for download; for the others the action has nothing to
 * run.
 */
const downloadUrls: Record<string, string> = { [NOTES_APP_ID]: webSiteUrl('/products/wembrix-notes') }

export type UserApp = UserApps['apps'][number]

export interface SiblingAppAction {
  state: 'get-app' | 'open' | 'sign-in'
  /** What a click on the product does; null when there is nothing to do. */
  run: (() => void) | null
}

const ignore = () => {}

/**
 * An installed program wins over the download page. The order of the app's own packageIds decides
 * which one is opened: with ['new', 'old'] both installed, 'new' is launched.
 */
export function resolveSiblingAction(app: UserApp, installedIds: readonly string[]): SiblingAppAction {
  const installedId = app.packageIds.find((id) => installedIds.includes(id))
  if (installedId) {
    // The caller gets no promise back, so a failed launch has to be swallowed here or it would
    // surface as an unhandled rejection.
    const launch = () => void window.conveyor.app.openInstalledApp(installedId).catch(ignore)
    return { state: app.hasAccount ? 'open' : 'sign-in', run: launch }
  }
  const page = downloadUrls[app.appId]
  return {
    state: 'get-app',
    run: page ? () => void window.conveyor.window.webOpenUrl(page).catch(ignore) : null,
  }
}

export function useWembrixApps() {
  const { data: account } = useUserApps()
  const { data: installedIds } = useInstalledPackageIds()
  // Empty until the account has been read.
  const secondaryApps = account?.apps.filter(({ appId }) => appId !== account.currentAppId) ?? []

  // An unknown list of programs counts as empty here, which gives 'get-app'; isResolved tells
  // whether that can be relied on.
  const actionFor = (app: UserApp): SiblingAppAction => resolveSiblingAction(app, installedIds ?? [])
  const notes = secondaryApps.find(({ appId }) => appId === NOTES_APP_ID)
  // Stays null while Notes is not among the apps or the device's programs are unknown, which
  // leaves the gate unlocked. Otherwise an account or an installed program is enough for true.
  const alreadyHasNotes =
    notes && installedIds ? notes.hasAccount || actionFor(notes).state !== 'get-app' : null
  return {
    isResolved: Boolean(account && installedIds),
    secondaryApps,
    notesGate: useNotesUnlock(alreadyHasNotes),
    actionFor,
  }
}
