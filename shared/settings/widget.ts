// The widget's device settings: the values each may take, in the order in which the settings screen offers them.

export const WIDGET_INTERACTION_MODES = ['off', 'only_bubble', 'only_bubble_everywhere'] as const
export const WIDGET_PLACEMENTS = ['left', 'right'] as const
export const WIDGET_VISIBILITY_MODES = ['always_visible', 'active_only', 'edge_peek'] as const

export type WidgetInteractionMode = (typeof WIDGET_INTERACTION_MODES)[number]
export type WidgetPlacement = (typeof WIDGET_PLACEMENTS)[number]
export type WidgetVisibilityMode = (typeof WIDGET_VISIBILITY_MODES)[number]

export const DEFAULT_WIDGET_BUBBLE_ENABLED = true
export const DEFAULT_WIDGET_PAUSE_MEDIA = true
export const DEFAULT_WIDGET_INTERACTION_MODE: WidgetInteractionMode = 'only_bubble'
export const DEFAULT_WIDGET_PLACEMENT: WidgetPlacement = 'right'
export const DEFAULT_WIDGET_VISIBILITY_MODE: WidgetVisibilityMode = 'edge_peek'

export const isBooleanSetting = (value: unknown): value is boolean => typeof value === 'boolean'
export const isWidgetBubbleEnabled = isBooleanSetting
export const isWidgetPauseMedia = isBooleanSetting

const oneOf =
  <T extends string>(values: readonly T[]) =>
  (value: unknown): value is T =>
    values.includes(value as T)

export const isWidgetInteractionMode = oneOf(WIDGET_INTERACTION_MODES)
export const isWidgetPlacement = oneOf(WIDGET_PLACEMENTS)
export const isWidgetVisibilityMode = oneOf(WIDGET_VISIBILITY_MODES)

/** After how many minutes of one dictation the widget asks whether somebody is still speaking. */
export const ACTIVE_CONFIRM_INTERVAL_OPTIONS: readonly number[] = [2, 3, 4, 5, 10]
export const DEFAULT_ACTIVE_CONFIRM_INTERVAL_MINUTES = 2
export const resolveActiveConfirmIntervalMinutes = (chosen: number | null | undefined): number =>
  chosen && ACTIVE_CONFIRM_INTERVAL_OPTIONS.includes(chosen)
    ? chosen
    : DEFAULT_ACTIVE_CONFIRM_INTERVAL_MINUTES
