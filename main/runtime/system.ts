import type { Platform } from '../../platform'
import { formatHotkey } from '../../shared/hotkeys/vocabulary'
import type { GlobalHotkeys } from '../desktop/hotkeys/hotkeys'
import type { DesktopPermissions } from '../desktop/permissions/permissions'
import { toDesktopPlatform } from '../desktop/platform-word'
import type { TextInPrograms } from '../desktop/text/text'
import type { WidgetLink } from '../desktop/widget/link'
import type { DeviceSettings } from '../persistence/settings/settings'
import type { SystemIntegration } from './ports'

/** The desktop's services as a take uses them. */
export function createSystemIntegration(desktop: {
  platform: Platform
  text: TextInPrograms
  widget: WidgetLink
  permissions: DesktopPermissions
  hotkeys: GlobalHotkeys
  settings: DeviceSettings
}): SystemIntegration {
  const { platform, text, widget, permissions, hotkeys, settings } = desktop
  const label = (primaryHotKey: string) => formatHotkey(primaryHotKey, platform.name === 'darwin', 'compact')

  return {
    platform: toDesktopPlatform(platform.name),
    isOnline: () => platform.network.isOnline(),
    isLocked: () => platform.power.isLocked(),
    onLockChange(listener) {
      const stopLock = platform.power.onLock(() => listener(true))
      const stopUnlock = platform.power.onUnlock(() => listener(false))
      return () => {
        stopLock()
        stopUnlock()
      }
    },
    getFocusedApp: widget.frontmost.getFocusedApp,
    captureScreenContext: text.captureScreenContext,
    copySelection: text.systemCopySelection,
    notePlace: text.notePlace,
    pasteText: text.systemPasteText,
    removeSelection: text.systemRemoveSelection,
    offerText: platform.clipboard.offer,
    onTextPasted: platform.clipboard.onPasted,
    followText: platform.clipboard.follow,
    withdrawText: platform.clipboard.withdraw,
    getMicrophonePermission: () => permissions.getMicrophonePermission().status,
    async requestMicrophonePermissionIfNeeded() {
      if (permissions.getMicrophonePermission().canRequest) await permissions.requestPermission('microphone')
    },
    async disableWidgetInteractionMode() {
      await settings.widgetInteractionMode.set('off')
      widget.state.syncSetting('widgetInteractionMode')
    },
    getPrimaryHotkeyLabel: async () => label(hotkeys.getCurrentHotkeys().primaryHotKey),
    onPrimaryHotkeyLabelChange: (listener) =>
      hotkeys.onHotkeysChanged(({ primaryHotKey }) => listener(label(primaryHotKey))),
  }
}
