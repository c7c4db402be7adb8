export type AnalyticsProperties = Record<string, unknown>

/** What people wrote themselves: the names of their styles, which are known by their ids, and what they search for. */
const WRITTEN_BY_PEOPLE = /^(object|(\w+_)?tone)_label$|^search_query$/

/** The properties that go with every event, so that those of core and window fill the same columns. */
export function buildSharedAnalyticsProperties(
  context: { platform: string; windowKind: string },
  properties: AnalyticsProperties = {},
): AnalyticsProperties {
  const given = Object.entries(properties).filter(
    ([name, value]) => value !== undefined && !WRITTEN_BY_PEOPLE.test(name),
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
