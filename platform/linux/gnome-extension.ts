// The files of the extension for GNOME's shell. The shell takes them from the user's own folder, and nothing is put there
// but for a user who wants it.

import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { GNOME_EXTENSION } from '../../shared/gnome-extension'
import { writeIfNew } from './write-if-new'

interface ExtensionPlaces {
  /** Holds the extension in a folder for each form that shells know. */
  forms: string
  /** The user's folder for the data of programs. */
  dataHome: string
  /** A file that goes with the application. The extension removes itself once it is gone. */
  application: string
}

interface ExtensionForm {
  metadata: object
  script: string
}

export function createGnomeExtension({ forms, dataHome, application }: ExtensionPlaces) {
  const folder = join(dataHome, 'gnome-shell/extensions', GNOME_EXTENSION)

  return {
    /** The form that a shell of this version takes; null where there is none for it. */
    findForm(shellVersion: string): ExtensionForm | null {
      const [version] = shellVersion.split('.')
      for (const name of existsSync(forms) ? readdirSync(forms) : []) {
        const metadata = JSON.parse(readFileSync(join(forms, name, 'metadata.json'), 'utf8'))
        if (!metadata['shell-version'].includes(version)) continue
        return { metadata, script: readFileSync(join(forms, name, 'extension.js'), 'utf8') }
      }
      return null
    },
    isInstalled: (): boolean => existsSync(join(folder, 'metadata.json')),
    /** Installs it, or renews what is out of date. The shell reads it when the user signs in. */
    install({ script, metadata }: ExtensionForm): void {
      writeIfNew(join(folder, 'extension.js'), script)
      writeIfNew(join(folder, 'metadata.json'), JSON.stringify({ ...metadata, application }))
    },
  }
}
