import type { Platform } from '../../platform'
import type { DesktopPlatform } from '../ipc/schemas'

/** The word that records, page and backend know a desktop by. */
export function toDesktopPlatform(name: Platform['name']): DesktopPlatform {
  return name === 'darwin' ? 'macos' : name === 'win32' ? 'windows' : 'linux'
}
