import GLib from 'gi://GLib'

const PROGRAM = '/soffice.bin'
/** How it draws its windows there. */
const PART = 'libvclplug_qt5'

/**
 * Whether this process is LibreOffice as KDE has it. Version 7.4 does everything twice that a shortcut asks for, such as
 * pasting, while anybody listens to any program; ends when it is asked for more text than it has; and puts a line break
 * behind a pasted text with a formatting of its own.
 */
export function isOfficeOnKde(pid: number): boolean {
  try {
    if (!GLib.file_read_link(`/proc/${pid}/exe`).endsWith(PROGRAM)) return false
    const [, parts] = GLib.file_get_contents(`/proc/${pid}/maps`)
    return new TextDecoder().decode(parts).includes(PART)
  } catch {
    return false
  }
}
