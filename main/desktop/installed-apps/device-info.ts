/*
 * Describes the machine from Node's `os` module and the platform's own application object, with
 * null for a processor name or a memory size that comes out empty or zero.
 */
import { cpus, release, totalmem } from 'node:os'
import type { Platform } from '../../../platform'
import type { DeviceInfo } from '../../ipc/schemas'

const OS_NAMES: Record<string, string> = { darwin: 'macOS', win32: 'Windows', linux: 'Linux' }

/**
 * The outer trim drops the space that an empty version leaves: 'darwin' with '' gives 'macOS'.
 */
export const formatOsName = (platform: string, version: string): string =>
  `${OS_NAMES[platform] ?? platform} ${version.trim()}`.trim()

export function getDeviceInfo({ name, app }: Pick<Platform, 'name' | 'app'>): DeviceInfo {
  return {
    platform: name,
    arch: app.arch,
    osName: app.systemName || formatOsName(name, app.systemVersion),
    osVersion: release(),
    cpuModel: cpus()[0]?.model.trim() || null,
    memoryGb: Math.round(totalmem() / 1024 ** 3) || null,
  }
}
