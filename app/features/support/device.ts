/*
 * Gathers what a support report says about a device and sums it up in one line. Details of this
 * computer come from the main process where it supplies them and from the browser otherwise; those
 * of another device come from what the user typed. Both end in the same shape, so the summary and
 * the sender needn't know which it was.
 */
import type { DeviceInfo } from '../../../main/ipc/schemas'
import { resolveLocalTimezone } from '../../../shared/backend/request'

/** The device that a report is about. Fields without a value are left out of what is sent. */
export interface DeviceMetadata {
  deviceSource: 'this_device' | 'other_device'
  platform?: string
  appVersion?: string
  osVersion?: string
  deviceLabel?: string
  deviceModel?: string
  deviceArch?: string
  deviceOs?: string
  screenResolution?: string
  devicePixelRatio?: number
  locale?: string
  timezone?: string
  hardwareConcurrency?: string
}

/** What the user fills in about another device. */
export type OtherDevice = Record<'label' | 'os' | 'model' | 'arch' | 'resolution', string>

export function buildThisDeviceMetadata(
  appVersion?: string | null,
  device?: DeviceInfo | null,
): DeviceMetadata {
  // Uses || so that a blank name falls through as well as a missing one.
  const platform = device?.osName.trim() || navigator.platform || 'Unknown platform'
  // A blank model becomes undefined, which lets the ?? for deviceLabel below fall back to the
  // platform.
  const deviceModel = device?.cpuModel?.trim() || undefined
  return {
    deviceSource: 'this_device',
    platform,
    appVersion: appVersion?.trim() || undefined,
    osVersion: navigator.userAgent,
    deviceLabel: deviceModel ?? platform,
    deviceModel,
    deviceArch: device?.arch || undefined,
    deviceOs: platform,
    screenResolution: `${screen.width}x${screen.height}`,
    devicePixelRatio: window.devicePixelRatio || 1,
    locale: navigator.language,
    timezone: resolveLocalTimezone() ?? undefined,
    hardwareConcurrency: navigator.hardwareConcurrency ? String(navigator.hardwareConcurrency) : undefined,
  }
}

/**
 * Blank optional fields become undefined. Label and os are just trimmed, because
 * getReportIssueBlockers() demands both before a report is sent.
 */
export const buildOtherDeviceMetadata = (device: OtherDevice): DeviceMetadata => ({
  deviceSource: 'other_device',
  deviceLabel: device.label.trim(),
  deviceModel: device.model.trim() || undefined,
  deviceArch: device.arch.trim() || undefined,
  deviceOs: device.os.trim(),
  screenResolution: device.resolution.trim() || undefined,
})

/** Describes the device in one line, as its user would. */
export function formatDeviceSummary(device: DeviceMetadata): string {
  const { deviceModel, deviceLabel, deviceOs, platform, screenResolution, appVersion } = device
  // Without a CPU model, this device's label and OS are both the platform, so the comparison below
  // keeps the name from appearing twice.
  const headline = deviceModel || deviceLabel || deviceOs || platform
  const parts = [
    headline,
    deviceOs !== headline && deviceOs,
    screenResolution,
    appVersion && `Wembrix ${appVersion}`,
  ]
  // Drops absent parts: "M4 Pro", "macOS 15" and no resolution give "M4 Pro · macOS 15".
  return parts.filter(Boolean).join(' · ')
}
