/*
 * Builds a store for each setting, with a JSON file of its own in the given folder. Nothing is
 * read until the first get, which checks the stored value and falls back to a default; after that
 * the store answers from memory. Two widget modes also carry a one-time change, made inside that
 * first get and recorded in a marker file, which a successful set completes too.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import {
  isValueOf,
  WIDGET_DEFAULTS,
  WIDGET_SETTING_NAMES,
  WIDGET_SETTINGS,
  type WidgetInteractionMode,
  type WidgetSettingName,
  type WidgetSettings,
  type WidgetSettingValue,
  type WidgetVisibilityMode,
} from '../../../shared/settings/widget'
import { isRatingPromptStates, isUsageActivity, type RatingPromptState } from './rating'
import { createSettingFile, readJsonMember, type SettingStore } from './setting-file'

export type DeviceSettings = ReturnType<typeof createDeviceSettings>
type WidgetSettingStores = { [Name in keyof WidgetSettings]: SettingStore<WidgetSettingValue<Name>> }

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
      // Checks only what is read; set stores its value unchecked and relies on the type.
      return isValid(value) ? value : defaultValue
    })
  }

  function createWidgetSetting(name: WidgetSettingName) {
    const { stem, key } = WIDGET_SETTINGS[name]
    return createSettingStore(`${stem}.json`, key, WIDGET_DEFAULTS[name], (value) => isValueOf(name, value))
  }
  const widgetSettings = Object.fromEntries(
    WIDGET_SETTING_NAMES.map((name) => [name, createWidgetSetting(name)]),
  ) as WidgetSettingStores

  // The two modes named below have to come after the spread, or the plain stores of the same name
  // would replace them and the one-time change would never run.
  return {
    createSettingStore,
    ...widgetSettings,
    // What earlier versions stored of these two is changed once.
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

/**
 * Synchronous because get, which can't wait, calls it on the way to its value. When the write
 * fails, get still returns the changed value for this run.
 */
function writeIgnoringErrors(path: string, content: object): void {
  try {
    writeFileSync(path, JSON.stringify(content), { mode: 0o600 })
  } catch {
    // The same change is made at the next start.
  }
}

/** Where the mode is kept, and whether what an earlier version stored there has been changed. */
function locateMode(folder: string, name: 'widgetInteractionMode' | 'widgetVisibilityMode') {
  const { stem, key } = WIDGET_SETTINGS[name]
  return {
    path: join(folder, `${stem}.json`),
    key,
    marker: createMarker(join(folder, `${stem}-migration-v1.json`)),
  }
}

/** The choice "everywhere" of earlier versions is taken back once; made again, it stays. */
function createInteractionMode(folder: string): SettingStore<WidgetInteractionMode> {
  const { path, key, marker } = locateMode(folder, 'widgetInteractionMode')
  const store = createSettingFile<WidgetInteractionMode>(path, key, () => {
    const stored = readJsonMember(path, key)
    if (stored === 'only_secondary_hotkey') return 'off'
    if (!isValueOf('widgetInteractionMode', stored)) return WIDGET_DEFAULTS.widgetInteractionMode
    if (stored !== 'only_bubble_everywhere' || marker.isComplete()) return stored
    // The value goes first: with the marker first, a process that ended between the two writes
    // would leave "everywhere" looking as if it had been chosen again.
    writeIgnoringErrors(path, { [key]: 'off' })
    marker.complete()
    return 'off'
  })
  return keptOnceChosen(store, marker)
}

/** Every installation starts at the screen's edge once; what is chosen afterwards stays. */
function createVisibilityMode(folder: string): SettingStore<WidgetVisibilityMode> {
  const { path, key, marker } = locateMode(folder, 'widgetVisibilityMode')
  const store = createSettingFile<WidgetVisibilityMode>(path, key, () => {
    const stored = readJsonMember(path, key)
    const mode = isValueOf('widgetVisibilityMode', stored) ? stored : WIDGET_DEFAULTS.widgetVisibilityMode
    if (marker.isComplete()) return mode
    // A stored always_visible is overwritten here; without a file the mode is edge_peek already,
    // and only the marker is written.
    if (mode !== 'edge_peek') writeIgnoringErrors(path, { [key]: 'edge_peek' })
    marker.complete()
    return 'edge_peek'
  })
  return keptOnceChosen(store, marker)
}

/**
 * The marker waits for the write, so a failed set leaves the one-time change pending. Without the
 * marker, a choice made before the first get would be taken back at the next start.
 */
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
