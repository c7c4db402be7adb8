/*
 * Checks the device settings against real files in a temporary folder, a new one for each test.
 * Files are written by hand to stand for what an earlier run or version left, and a second
 * createDeviceSettings on the same folder plays the next start, since a store keeps in memory what
 * it has read.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../testing'
import { createDeviceSettings } from './settings'

const read = (folder: string, name: string) => readFileSync(join(folder, name), 'utf8')

test('a new installation has the defaults, and a broken file reads as one', () => {
  const folder = temporaryFolder()
  // Each file fails in its own way: "top" is no valid placement, the nps entry lacks `shown`,
  // which rejects the whole record, and the third is cut off so that JSON.parse throws.
  writeFileSync(join(folder, 'widget-placement.json'), '{"placement":"top"}')
  writeFileSync(join(folder, 'rating-prompt-state.json'), '{"state":{"nps":{"successfulUseCount":1}}}')
  writeFileSync(join(folder, 'widget-pause-media.json'), '{"enab')
  const settings = createDeviceSettings(folder)
  expect(settings.widgetBubbleEnabled.get()).toBe(true)
  expect(settings.widgetPauseMedia.get()).toBe(true)
  expect(settings.widgetPlacement.get()).toBe('right')
  expect(settings.widgetInteractionMode.get()).toBe('only_bubble')
  expect(settings.widgetVisibilityMode.get()).toBe('edge_peek')
  expect(settings.ratingPromptStates.get()).toEqual({})
  expect(settings.usageActivity.get()).toEqual({ activeDayCount: 0, lastActiveDay: '' })
  // Falling back to a default must not write it over what the file holds.
  expect(read(folder, 'widget-placement.json')).toBe('{"placement":"top"}')
})

test('values set in quick succession land in their order', async () => {
  const folder = temporaryFolder()
  const { widgetPlacement } = createDeviceSettings(folder)
  // Starts with left and ends with right at i = 39, so the closing left is on disk only if the
  // last write came last.
  const long = Array.from({ length: 40 }, (_, i) => widgetPlacement.set(i % 2 ? 'right' : 'left'))
  expect(await Promise.all([...long, widgetPlacement.set('left')])).toHaveLength(41)
  expect(widgetPlacement.get()).toBe('left')
  expect(read(folder, 'widget-placement.json')).toBe('{"placement":"left"}')
})

test('a failed write leaves the old value and does not stop the next one', async () => {
  const folder = temporaryFolder()
  const { createSettingStore } = createDeviceSettings(folder)
  const isText = (value: unknown): value is string => typeof value === 'string'
  // No folder `missing` exists, so both writes fail; the second rejection shows that the queue
  // still runs.
  const gone = createSettingStore('missing/label.json', 'label', '', isText)
  await expect(gone.set('a')).rejects.toThrow()
  await expect(gone.set('b')).rejects.toThrow()
  expect(gone.get()).toBe('')
})

test('"everywhere" of an earlier version is taken back once; chosen again it stays', async () => {
  const folder = temporaryFolder()
  const file = join(folder, 'widget-interaction-mode.json')
  writeFileSync(file, '{"mode":"only_bubble_everywhere"}')
  const settings = createDeviceSettings(folder)
  expect(settings.widgetInteractionMode.get()).toBe('off')
  expect(read(folder, 'widget-interaction-mode.json')).toBe('{"mode":"off"}')
  await settings.widgetInteractionMode.set('only_bubble_everywhere')
  expect(createDeviceSettings(folder).widgetInteractionMode.get()).toBe('only_bubble_everywhere')

  // The marker is complete by now, yet this old value still reads as off: its check comes before
  // the marker's.
  writeFileSync(file, '{"mode":"only_secondary_hotkey"}')
  expect(createDeviceSettings(folder).widgetInteractionMode.get()).toBe('off')
})

test('"everywhere" chosen on an installation without any file stays', async () => {
  const folder = temporaryFolder()
  // Set comes before any get here, so set itself has to complete the marker.
  await createDeviceSettings(folder).widgetInteractionMode.set('only_bubble_everywhere')
  expect(createDeviceSettings(folder).widgetInteractionMode.get()).toBe('only_bubble_everywhere')
})

test('every installation starts at the edge once', async () => {
  const folder = temporaryFolder()
  writeFileSync(join(folder, 'widget-visibility-mode.json'), '{"mode":"always_visible"}')
  const { widgetVisibilityMode } = createDeviceSettings(folder)
  expect(widgetVisibilityMode.get()).toBe('edge_peek')
  expect(existsSync(join(folder, 'widget-visibility-mode-migration-v1.json'))).toBe(true)
  await widgetVisibilityMode.set('always_visible')
  expect(createDeviceSettings(folder).widgetVisibilityMode.get()).toBe('always_visible')
})
