import { useCallback } from 'react'
import type { AnalyticsProperties } from '../../../shared/analytics/shared-properties'
import { useAnalytics } from '../../analytics/use-analytics'

interface SettingChange extends AnalyticsProperties {
  setting_key: string
  control_type: 'select' | 'toggle' | 'shortcut'
  /** Where the setting is kept. */
  sync_scope: 'local' | 'device' | 'account'
}

/** Gives a function that records a changed setting, to be called once it is saved. */
export function useSettingChanged(): (change: SettingChange) => void {
  const { capture } = useAnalytics()
  return useCallback((change) => capture('setting_changed', { ...change, surface: 'settings' }), [capture])
}
