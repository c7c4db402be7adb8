interface WidgetSetting<Stem extends string, Value> {
  /** What the names of its file ("stem.json") and its channels ("stem-get", "stem-set") begin with. */
  stem: Stem
  /** The one member of its file. */
  key: string
  /** All that it may be. */
  values: readonly Value[]
  /** What it is where nobody has chosen. */
  default: NoInfer<Value>
}

const setting = <Stem extends string, const Value>(row: WidgetSetting<Stem, Value>) => row

/**
 * The widget's settings, which belong to a device and not to an account: one row each. The core's store, the channels
 * and their handlers read all there is to know of them here. What the widget is told of them stands in
 * `main/desktop/widget/snapshot.ts`, and how the page calls them in `bridge/groups/app.ts`.
 */
export const WIDGET_SETTINGS = {
  widgetPlacement: setting({
    stem: 'widget-placement',
    key: 'placement',
    values: ['left', 'right'],
    default: 'right',
  }),
  widgetPauseMedia: setting({
    stem: 'widget-pause-media',
    key: 'enabled',
    values: [true, false],
    default: true,
  }),
  widgetBubbleEnabled: setting({
    stem: 'widget-bubble-enabled',
    key: 'enabled',
    values: [true, false],
    default: true,
  }),
  widgetInteractionMode: setting({
    stem: 'widget-interaction-mode',
    key: 'mode',
    values: ['off', 'only_bubble', 'only_bubble_everywhere'],
    default: 'only_bubble',
  }),
  widgetVisibilityMode: setting({
    stem: 'widget-visibility-mode',
    key: 'mode',
    values: ['always_visible', 'active_only', 'edge_peek'],
    default: 'edge_peek',
  }),
}

export type WidgetSettings = typeof WIDGET_SETTINGS
export type WidgetSettingName = keyof WidgetSettings
export type WidgetSettingValues = { [Name in keyof WidgetSettings]: WidgetSettings[Name]['default'] }
export type WidgetSettingValue<Name extends WidgetSettingName> = WidgetSettingValues[Name]
export type WidgetPlacement = WidgetSettingValue<'widgetPlacement'>
export type WidgetInteractionMode = WidgetSettingValue<'widgetInteractionMode'>
export type WidgetVisibilityMode = WidgetSettingValue<'widgetVisibilityMode'>

export const WIDGET_SETTING_NAMES = Object.keys(WIDGET_SETTINGS) as WidgetSettingName[]

/** Where nobody has chosen anything. */
export const WIDGET_DEFAULTS = Object.fromEntries(
  WIDGET_SETTING_NAMES.map((name) => [name, WIDGET_SETTINGS[name].default]),
) as WidgetSettingValues

export function isValueOf<Name extends WidgetSettingName>(
  name: Name,
  value: unknown,
): value is WidgetSettingValue<Name> {
  const values: readonly unknown[] = WIDGET_SETTINGS[name].values
  return values.includes(value)
}

/** After how many minutes of one dictation the widget asks whether somebody is still speaking. */
export const ACTIVE_CONFIRM_INTERVAL_OPTIONS: readonly number[] = [2, 3, 4, 5, 10]
const DEFAULT_ACTIVE_CONFIRM_INTERVAL_MINUTES = 2
export const resolveActiveConfirmIntervalMinutes = (chosen: number | null | undefined): number =>
  chosen && ACTIVE_CONFIRM_INTERVAL_OPTIONS.includes(chosen)
    ? chosen
    : DEFAULT_ACTIVE_CONFIRM_INTERVAL_MINUTES
