import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import {
  DEFAULT_WIDGET_BUBBLE_ENABLED,
  DEFAULT_WIDGET_INTERACTION_MODE,
  DEFAULT_WIDGET_PAUSE_MEDIA,
  DEFAULT_WIDGET_PLACEMENT,
  DEFAULT_WIDGET_VISIBILITY_MODE,
  isWidgetBubbleEnabled,
  isWidgetInteractionMode,
  isWidgetPauseMedia,
  isWidgetPlacement,
  isWidgetVisibilityMode,
  type WidgetInteractionMode,
  type WidgetVisibilityMode,
} from '../../../shared/settings/widget'
import { isRatingPromptStates, isUsageActivity, type RatingPromptState } from './rating'
import { createSettingFile, readJsonMember, type SettingStore } from './setting-file'

export type DeviceSettings = ReturnType<typeof createDeviceSettings>

/** Settings of this device, which no account carries along. */
export function createDeviceSettings(folder: string) {
  function createSettingStore<T>(
    fileName: string,
    key: string,
    defaultValue: T,
    isValid: (value: unknown) => value is T,
  ): SettingStore<T> {
    const path = join(folder, fileName)
    return createSettingFile(path, key, () => {
      const value = readJsonMember(path, key)
      return isValid(value) ? value : defaultValue
    })
  }

  return {
    createSettingStore,
    widgetBubbleEnabled: createSettingStore(
      'widget-bubble-enabled.json',
      'enabled',
      DEFAULT_WIDGET_BUBBLE_ENABLED,
      isWidgetBubbleEnabled,
    ),
    widgetPauseMedia: createSettingStore(
      'widget-pause-media.json',
      'enabled',
      DEFAULT_WIDGET_PAUSE_MEDIA,
      isWidgetPauseMedia,
    ),
    widgetPlacement: createSettingStore(
      'widget-placement.json',
      'placement',
      DEFAULT_WIDGET_PLACEMENT,
      isWidgetPlacement,
    ),
    widgetInteractionMode: createInteractionMode(folder),
    widgetVisibilityMode: createVisibilityMode(folder),
    ratingPromptStates: createSettingStore<Record<string, RatingPromptState>>(
      'rating-prompt-state.json',
      'state',
      {},
      isRatingPromptStates,
    ),
    usageActivity: createSettingStore(
      'usage-activity.json',
      'activity',
      { activeDayCount: 0, lastActiveDay: '' },
      isUsageActivity,
    ),
  }
}

/** Says that a one-time change of a stored setting is behind us. */
function createMarker(path: string) {
  return {
    isComplete: () => readJsonMember(path, 'complete') === true,
    complete: () => writeIgnoringErrors(path, { complete: true }),
  }
}

function writeIgnoringErrors(path: string, content: object): void {
  try {
    writeFileSync(path, JSON.stringify(content), { mode: 0o600 })
  } catch {
    // The same change is made at the next start.
  }
}

/** The choice "everywhere" of earlier versions is taken back once; made again, it stays. */
function createInteractionMode(folder: string): SettingStore<WidgetInteractionMode> {
  const path = join(folder, 'widget-interaction-mode.json')
  const marker = createMarker(join(folder, 'widget-interaction-mode-migration-v1.json'))
  const store = createSettingFile<WidgetInteractionMode>(path, 'mode', () => {
    const stored = readJsonMember(path, 'mode')
    if (stored === 'only_secondary_hotkey') return 'off'
    if (!isWidgetInteractionMode(stored)) return DEFAULT_WIDGET_INTERACTION_MODE
    if (stored !== 'only_bubble_everywhere' || marker.isComplete()) return stored
    writeIgnoringErrors(path, { mode: 'off' })
    marker.complete()
    return 'off'
  })
  return keptOnceChosen(store, marker)
}

/** Every installation starts at the screen's edge once; what is chosen afterwards stays. */
function createVisibilityMode(folder: string): SettingStore<WidgetVisibilityMode> {
  const path = join(folder, 'widget-visibility-mode.json')
  const marker = createMarker(join(folder, 'widget-visibility-mode-migration-v1.json'))
  const store = createSettingFile<WidgetVisibilityMode>(path, 'mode', () => {
    const stored = readJsonMember(path, 'mode')
    const mode = isWidgetVisibilityMode(stored) ? stored : DEFAULT_WIDGET_VISIBILITY_MODE
    if (marker.isComplete()) return mode
    if (mode !== 'edge_peek') writeIgnoringErrors(path, { mode: 'edge_peek' })
    marker.complete()
    return 'edge_peek'
  })
  return keptOnceChosen(store, marker)
}

const keptOnceChosen = <T>(
  store: SettingStore<T>,
  marker: ReturnType<typeof createMarker>,
): SettingStore<T> => ({
  get: store.get,
  async set(value) {
    await store.set(value)
    marker.complete()
    return value
  },
})
