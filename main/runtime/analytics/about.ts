/*
 * Gathers the current take, the app in front and the styles, and hands them to the builders in
 * properties, so that events describe the same thing alike. Nothing is kept here between calls.
 */
import type { FocusedApp } from '../../ipc/schemas'
import type { Jobs } from '../controller/jobs'
import type { Take, TakeState } from '../controller/take'
import type { FocusedAppTracker } from '../focused-app/tracker'
import type { AnalyticsProperties, SystemIntegration } from '../ports'
import type { ToneState } from '../styles/tone-state'
import {
  buildFocusedAppAnalytics,
  buildRecordingStartAnalytics,
  buildToneAnalytics,
  buildToneSelectionAnalytics,
  resolveWidgetSurface,
} from './properties'

type Begun = Pick<Take, 'trigger' | 'nativeTrigger'>

export type About = ReturnType<typeof createAbout>

/** Properties that the events of a take share. Each tells of the moment in which it is asked, and of the last take. */
export function createAbout(now: {
  /**
   * These are functions and not values because state read once at creation would be out of date by
   * the time an event is sent.
   */
  s(): TakeState
  focusedApp(): FocusedAppTracker
  tones(): ToneState
  jobs: Pick<Jobs, 'isPolishing'>
  system: Pick<SystemIntegration, 'platform'>
}) {
  return {
    /** The app in front, else the given one. */
    app: (app: FocusedApp | null = now.focusedApp().cached()): AnalyticsProperties =>
      buildFocusedAppAnalytics(app, now.system.platform),
    style: (value: string | null): AnalyticsProperties =>
      buildToneAnalytics(now.tones().options(), value, now.tones().defaultToneId()),
    styleChange: (next: string | null, previous: string | null): AnalyticsProperties =>
      buildToneSelectionAnalytics(now.tones().options(), next, previous),
    // Without an argument the current take is described. An explicit null is not replaced by the
    // default, since defaults stand in for undefined only, and both triggers are then null.
    start: (take: Begun | null = now.s().take): AnalyticsProperties =>
      buildRecordingStartAnalytics(take?.trigger ?? null, take?.nativeTrigger ?? null),
    surface: (take: Begun | null = now.s().take): string =>
      resolveWidgetSurface(now.jobs.isPolishing(), take?.nativeTrigger ?? null),
  }
}
