import { isPublicName } from '../tones/public-names'

export type AnalyticsProperties = Record<string, unknown>

const STYLE_NAME = /^(object|(\w+_)?tone)_label$/

/** What people wrote themselves: what they search for, and the names of their own styles, which are known by their ids. */
const isWrittenByPeople = (property: string, value: unknown): boolean =>
  property === 'search_query' ||
  (STYLE_NAME.test(property) && typeof value === 'string' && !isPublicName(value))

/** The properties that go with every event, so that those of core and window fill the same columns. */
export function buildSharedAnalyticsProperties(
  context: { platform: string; windowKind: string },
  properties: AnalyticsProperties = {},
): AnalyticsProperties {
  const given = Object.entries(properties).filter(
    ([name, value]) => value !== undefined && !isWrittenByPeople(name, value),
  )
  return {
    $lib: 'wembrix-voice-macos',
    app_runtime: 'desktop',
    platform: context.platform,
    window_kind: context.windowKind,
    environment: 'production',
    ...Object.fromEntries(given),
  }
}
