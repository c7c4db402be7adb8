// Whoever removes the application keeps nothing of it. A package can't take anything out of people's own folders.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { GNOME_EXTENSION } from '../../shared/gnome-extension'

const FILES = ['extension.js', 'metadata.json']

/** Removes this extension when the application that installed it is gone. True when that was so. */
export function removeWithoutApplication(): boolean {
  const folder: string = GLib.build_filenamev([
    GLib.get_user_data_dir(),
    'gnome-shell',
    'extensions',
    GNOME_EXTENSION,
  ])
  try {
    const [, metadata] = GLib.file_get_contents(`${folder}/metadata.json`)
    const { application } = JSON.parse(new TextDecoder().decode(metadata))
    if (!application || GLib.file_test(application, GLib.FileTest.EXISTS)) return false
  } catch {
    // It lies somewhere else.
    return false
  }
  for (const file of FILES) GLib.unlink(`${folder}/${file}`)
  GLib.rmdir(folder)
  const settings = new Gio.Settings({ schema_id: 'org.gnome.shell' })
  const others = (name: string): boolean => name !== GNOME_EXTENSION
  settings.set_strv('enabled-extensions', settings.get_strv('enabled-extensions').filter(others))
  return true
}
