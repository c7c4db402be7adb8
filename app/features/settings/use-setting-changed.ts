import { useCallback } from 'react'
import type { AnalyticsProperties } from '../../../shared/analytics/shared-properties'
import { useAnalytics } from '../../analytics/use-analytics'

interface SettingChange extends AnalyticsProperties {
  setting_key: string
  control_type: 'select' | 'toggle' | 'shortcut'
  /** How far the change reaches. */
  sync_scope: 'local' | 'device' | 'account'
}

/** Tells that a setting has been changed, once it is saved. */
export function useSettingChanged(): (change: SettingChange) => void {
  const { capture } = useAnalytics()
  return useCallback((change) => capture('setting_changed', { ...change, surface: 'settings' }), [capture])
}
