import type { ToneOption } from '../../backend/account/snapshot'
import type { DesktopPlatform, FocusedApp, SystemPasteResult } from '../../ipc/schemas'
import type { AnalyticsProperties } from '../ports'
import { findTone } from '../styles/find-tone'

// Properties that are undefined are left out when the event is sent.

export function buildFocusedAppAnalytics(
  app: FocusedApp | null,
  platform: DesktopPlatform,
): AnalyticsProperties {
  const isBrowser = app?.isBrowser === true
  return {
    app_label: app?.name || 'Unknown',
    app_package_id: app?.packageId,
    app_window_title: app?.windowTitle,
    app_url: app?.url,
    app_platform: app?.platform ?? (platform === 'macos' ? 'macos' : undefined),
    is_browser: isBrowser,
    ...(isBrowser &&
      (app.url || app.hostname) && {
        browser_name: app.browserName,
        browser_tab_title: app.tabTitle,
        browser_hostname: app.hostname,
        browser_url: app.url,
      }),
  }
}

function describeTone(options: readonly ToneOption[], value: string | null) {
  const option = findTone(options, value)
  return { id: option?.id, label: option?.label ?? (value || undefined) }
}

export function buildToneAnalytics(
  options: readonly ToneOption[],
  value: string | null,
  defaultToneId: string | null,
): AnalyticsProperties {
  const tone = describeTone(options, value)
  return {
    tone_id: tone.id,
    tone_label: tone.label,
    default_tone_id: defaultToneId ?? undefined,
    default_tone_label: options.find(({ id }) => id === defaultToneId)?.label,
  }
}

export function buildToneSelectionAnalytics(
  options: readonly ToneOption[],
  next: string | null,
  previous: string | null,
): AnalyticsProperties {
  const selected = describeTone(options, next)
  const before = describeTone(options, previous)
  return {
    selected_tone_id: selected.id,
    selected_tone_label: selected.label,
    previous_tone_id: before.id,
    previous_tone_label: before.label,
  }
}

export const buildRecordingStartAnalytics = (
  source: string | null,
  nativeTrigger: string | null,
): AnalyticsProperties => ({
  recording_start_trigger: source ?? undefined,
  recording_started_via_hotkey: source === null ? undefined : source === 'hotkey',
  recording_started_via_fn_key: nativeTrigger === 'fn_key',
  native_trigger: nativeTrigger ?? undefined,
})

/** Where on the screen the user met the widget. */
export const resolveWidgetSurface = (selectedTextMode: boolean, nativeTrigger: string | null): string =>
  selectedTextMode || nativeTrigger === 'command_bubble' ? 'widget_bubble' : 'widget_edge'

const outcomeOf = (outcome: string, paste_mode: string) => ({
  outcome,
  inserted: outcome.startsWith('inserted'),
  dialog_shown: outcome === 'dialog_shown',
  paste_mode,
})

/** What became of a paste; null when it gave no answer. */
export function buildInsertionOutcomeAnalytics(result: SystemPasteResult | null) {
  if (!result?.success) {
    return { ...outcomeOf('failed', 'failed'), error: result?.error?.trim() || 'no_result' }
  }
  if (result.clipboardOnly) return outcomeOf('dialog_shown', 'clipboard_only')
  if (result.verified === false) return outcomeOf('inserted_unverified', 'auto_paste_unverified')
  return outcomeOf('inserted', 'auto_paste')
}
