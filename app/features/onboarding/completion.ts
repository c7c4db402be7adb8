import { useQueryClient } from '@tanstack/react-query'
import { DEFAULT_SONIOX_STT_MODEL } from '../../../shared/account/access'
import { getOsForApiFromNavigator } from '../../analytics/client'
import { useAccountInfo } from '../../api/account/hooks'
import { userKeys } from '../../api/account/keys'
import { updateUser } from '../../api/account/settings'
import { toneKeys, useSeedInstalledApps } from '../../api/tones/hooks'
import { syncUserAppVersion } from '../../background/app-version'
import { requestTourAutostart } from '../../tour/store'

/** How long the last step stays, so that people can take in that it worked. */
const FAREWELL_MS = 1200

/** Marks the account as set up and prepares the main screen; resolves when that may be shown. */
export function useCompletion(onMarked: () => void): () => Promise<void> {
  const cache = useQueryClient()
  const { data: account } = useAccountInfo()
  const { mutateAsync: seed } = useSeedInstalledApps()

  /** Tells the backend which programs this device has, so that styles can be offered for them. */
  async function seedInstalledApps(): Promise<void> {
    const installed = await window.conveyor.app.getInstalledApps()
    if (!installed?.length) return
    const apps = installed.map(({ packageId, appLabel }) => ({ packageId, appLabel: appLabel || packageId }))
    await seed({ os: getOsForApiFromNavigator(), apps })
  }

  return async function complete(): Promise<void> {
    const { app, window: commands } = window.conveyor
    // The main screen, which follows, offers to show people round.
    requestTourAutostart()
    void seedInstalledApps().catch(() => {})
    const { ok, message } = await updateUser({ has_onboarded: true, sttModel: DEFAULT_SONIOX_STT_MODEL })
    if (!ok) throw new Error(message)
    onMarked()
    void syncUserAppVersion({ currentAppVersion: account?.data.appVersion, force: true }).catch(() => {})
    void cache.invalidateQueries({ queryKey: userKeys.accountInfo() })
    void cache.invalidateQueries({ queryKey: toneKeys.all })
    void commands.setOnboardingTrainingMode(false).catch(() => {})
    void app.showWidget().catch(() => {})
    await new Promise((over) => setTimeout(over, FAREWELL_MS))
  }
}
