export type AnalyticsProperties = Record<string, unknown>

/** The properties that go with every event, so that those of core and window fill the same columns. */
export function buildSharedAnalyticsProperties(
  context: { platform: string; windowKind: string },
  properties: AnalyticsProperties = {},
): AnalyticsProperties {
  const given = Object.entries(properties).filter(([, value]) => value !== undefined)
  return {
    $lib: 'wembrix-voice-macos',
    app_runtime: 'desktop',
    platform: context.platform,
    window_kind: context.windowKind,
    environment: 'production',
    ...Object.fromEntries(given),
  }
}
