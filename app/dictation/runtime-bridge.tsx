// The main window's end of its link to the dictation runtime: it shows what the runtime reports and carries out
// what it asks for. Mounted for as long as the main screen is shown.

import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { DictationRuntimeEvent, DictationRuntimeStatusPatch } from '../../main/ipc/schemas'
import { settings } from '../../shared/build-settings'
import { useAnalytics } from '../analytics/use-analytics'
import { useAccountInfo } from '../api/account/hooks'
import { audioAnalyticsBuffer } from '../api/audio-analytics-buffer'
import { migrateSonioxRescueRecordingsToMainStore } from '../api/rescue/migration'
import { apiFetch } from '../api/transport'
import { showErrorToast } from '../components/ui/toasts'
import {
  navigationEventFor,
  openFreeCreditsModal,
  SETTINGS_OPEN_SECTION_KEY,
  SETTINGS_WIDGET_HIGHLIGHT_KEY,
} from '../navigation/navigation'
import { remember } from '../storage'
import { applyMirroredSidebarUsage } from './credit-balance'
import { migrateCreditsNudgeLatches } from './credits-nudge-latches'
import { reportDataChanges } from './data-changes'
import { syncPreferredAudioInputToMain } from './microphone/preferred'
import { replaceRescueInFlightUids } from './rescue-in-flight'
import { setDictationSessionActive } from './session-lock'
import { publishTourRecordingOutput, setWidgetTakeProcessing } from './tour-recording'
import { followCoreMode } from './transcription-mode'

type Navigation = Extract<DictationRuntimeEvent, { type: 'navigate' }>
type Analytics = ReturnType<typeof useAnalytics>

/**
 * A patch may carry just some of the fields, and an absent one leaves its state alone. The
 * comparison with undefined matters for the two flags: false has to get through, or the end of a
 * take would never lift the session lock. An empty list of uids is truthy, so it gets through too
 * and clears the core's entries.
 */
export function applyStatus(patch: DictationRuntimeStatusPatch): void {
  const { sessionActive, takeProcessing, rescueInFlightUids, modeReconcile } = patch
  if (sessionActive !== undefined) setDictationSessionActive(sessionActive)
  if (takeProcessing !== undefined) setWidgetTakeProcessing(takeProcessing)
  if (rescueInFlightUids) replaceRescueInFlightUids(rescueInFlightUids)
  if (modeReconcile?.settled) followCoreMode(modeReconcile.mode)
}

/**
 * The section and the highlight are stored before the event goes out, because `dispatchEvent` runs
 * its listeners at once and they could otherwise miss what was just asked for.
 */
function navigate({ target, settingsSection, settingsHighlight }: Navigation): void {
  if (settingsSection) remember(SETTINGS_OPEN_SECTION_KEY, settingsSection)
  if (settingsHighlight) remember(SETTINGS_WIDGET_HIGHLIGHT_KEY, settingsHighlight)
  window.dispatchEvent(new CustomEvent(navigationEventFor(target)))
}

function handleRuntimeEvent(event: DictationRuntimeEvent, analytics: Analytics): void {
  switch (event.type) {
    case 'tour-output':
      return publishTourRecordingOutput(event.text)
    case 'navigate':
      return navigate(event)
    case 'open-free-credits':
      return openFreeCreditsModal()
    case 'notice':
      return showErrorToast(event.message, { position: 'bottom-right' })
    case 'analytics':
      // An exception arrives as a name with properties, so an Error is built here to carry that
      // name.
      if (event.kind === 'exception') analytics.captureException(new Error(event.name), event.properties)
      else analytics.capture(event.name, event.properties)
  }
}

export function DictationRuntimeBridge() {
  const cache = useQueryClient()
  const analytics = useAnalytics()
  const { data: account } = useAccountInfo()
  const userId = account?.user.id

  useEffect(() => {
    const runtime = window.conveyor.dictationRuntime
    // `hostReady` may answer after the cleanup has run. Applying its snapshot then would undo the
    // resets below, for instance by locking the session again.
    let mounted = true
    // Subscribed before `hostReady` is called, so that what the runtime reports while the snapshot
    // is on its way is not missed.
    const pushes = [
      runtime.onStatus(applyStatus),
      runtime.onCreditBalance(applyMirroredSidebarUsage),
      runtime.onEvent((event) => handleRuntimeEvent(event, analytics)),
    ]
    void runtime
      .hostReady()
      .then((snapshot) => {
        if (!mounted || !snapshot) return
        applyMirroredSidebarUsage(snapshot.creditBalance)
        applyStatus(snapshot.status)
      })
      .catch(() => {})
    return () => {
      mounted = false
      for (const unsubscribe of pushes) unsubscribe()
      void runtime.hostGone().catch(() => {})
      // With the subscriptions gone, no later status would correct these values through this
      // bridge. A session flag left at true would make `blockWhileDictating` go on refusing
      // changes. The empty list clears just the core's part of the recordings in flight; uids
      // noted for the account stay.
      setDictationSessionActive(false)
      setWidgetTakeProcessing(false)
      replaceRescueInFlightUids([])
    }
  }, [analytics])

  // The function handed back by `reportDataChanges` serves as the effect's cleanup. A notification
  // that fails is dropped, so it can't disturb the screen.
  useEffect(
    () =>
      reportDataChanges(cache, (resource) => {
        void window.conveyor.dictationRuntime.notifyDataChanged({ resources: [resource] }).catch(() => {})
      }),
    [cache],
  )

  // Runs once per mount. Without a backend URL the effect ends early and leaves the analytics
  // transport as it is; with one, the cleanup takes the transport away again.
  useEffect(() => {
    void syncPreferredAudioInputToMain()
    void migrateSonioxRescueRecordingsToMainStore()
    const { backendUrl: backendBaseUrl } = settings
    if (!backendBaseUrl.trim()) return
    audioAnalyticsBuffer.configureAudioAnalyticsTransport({ apiFetch, backendBaseUrl })
    return () => audioAnalyticsBuffer.configureAudioAnalyticsTransport(null)
  }, [])

  // Waits until the account has loaded, since the latches are migrated for a particular user, and
  // runs again when another user's id appears.
  useEffect(() => {
    if (!userId) return
    const migrate = window.conveyor.dictationRuntime.migrateCreditsNudgeLatches
    void migrateCreditsNudgeLatches({ storage: localStorage, userId, migrate }).catch(() => {})
  }, [userId])

  return null
}
