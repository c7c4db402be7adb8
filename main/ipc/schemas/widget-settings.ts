import * as z from 'zod'
import {
  WIDGET_SETTING_NAMES,
  WIDGET_SETTINGS,
  type WidgetSettings,
  type WidgetSettingValue,
} from '../../../shared/settings/widget'
import { noArgs } from './channel'

type Value<Name extends keyof WidgetSettings> = z.ZodType<WidgetSettingValue<Name>, WidgetSettingValue<Name>>
type GetChannels = {
  [Name in keyof WidgetSettings as `${WidgetSettings[Name]['stem']}-get`]: {
    args: typeof noArgs
    return: Value<Name>
  }
}
type SetChannels = {
  [Name in keyof WidgetSettings as `${WidgetSettings[Name]['stem']}-set`]: {
    args: z.ZodTuple<[Value<Name>], null>
    return: Value<Name>
  }
}

/** Two channels for each of the widget's settings: one answers its value, the other stores one and answers that. */
export const widgetSettingsIpcSchema = Object.fromEntries(
  WIDGET_SETTING_NAMES.flatMap((name) => {
    const { stem, values } = WIDGET_SETTINGS[name]
    const value = z.literal<readonly (string | boolean)[]>(values)
    return [
      [`${stem}-get`, { args: noArgs, return: value }],
      [`${stem}-set`, { args: z.tuple([value]), return: value }],
    ]
  }),
) as GetChannels & SetChannels
