import { execFileSync } from 'node:child_process'
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DEEP_LINK_SCHEME } from '../../main/shell/deep-links'
import { formatDesktopEntry } from '../../platform/linux/desktop-entry'
import type { Settings } from '../../shared/build-settings'
import { type Facts, systemPackages } from './application'

/** Where the launcher looks for the application. */
export const APPLICATION_PLACE = 'usr/lib/wembrix/resources'
/** Everybody may run what is released, however private the files are here. */
export const FILE_RIGHTS = 'u=rwX,go=rX'

interface PackageOptions {
  root: string
  /** Holds the application in its place already. */
  packageFolder: string
  settings: Settings
  facts: Facts
  arch: string
}

/** Makes the Debian package that brings the application to everybody on a computer. */
export function makePackage(file: string, options: PackageOptions): void {
  const { root, packageFolder, settings, facts, arch } = options
  const place = (path: string) => {
    const file = join(packageFolder, path)
    mkdirSync(dirname(file), { recursive: true })
    return file
  }
  const copy = (source: string, path: string) => copyFileSync(join(root, source), place(path))

  copy('scripts/release/launcher.sh', 'usr/bin/wembrix')
  copy('scripts/release/after-install.sh', 'DEBIAN/postinst')
  copy('scripts/release/before-removal.sh', 'DEBIAN/prerm')
  copy('scripts/release/after-removal.sh', 'DEBIAN/postrm')
  copy('resources/build/icon.png', `usr/share/icons/hicolor/512x512/apps/${DEEP_LINK_SCHEME}.png`)
  writeFileSync(
    place(`usr/share/applications/${DEEP_LINK_SCHEME}.desktop`),
    formatDesktopEntry({
      name: facts.productName,
      comment: facts.description,
      command: ['wembrix', '%u'],
      icon: DEEP_LINK_SCHEME,
      windowClass: DEEP_LINK_SCHEME,
      contentTypes: [`x-scheme-handler/${DEEP_LINK_SCHEME}`],
      categories: ['Utility'],
      listed: true,
    }),
  )
  const size = execFileSync('du', ['-sk', packageFolder], { encoding: 'utf8' }).split('\t')[0]
  const control = {
    Package: 'wembrix',
    Version: facts.version,
    Architecture: arch,
    Maintainer: `${facts.productName} <${settings.supportEmail}>`,
    'Installed-Size': size,
    Depends: [...systemPackages(root), 'procps', ...['libc6', 'libstdc++6'].map(asNewAsHere)].join(', '),
    Recommends: 'gnome-keyring, pulseaudio | pipewire-pulse',
    Section: 'utils',
    Priority: 'optional',
    Homepage: settings.webSiteUrl,
    Description: facts.description,
  }
  const lines = Object.entries(control).map(([name, value]) => `${name}: ${value}\n`)
  writeFileSync(place('DEBIAN/control'), lines.join(''))
  execFileSync('chmod', ['-R', FILE_RIGHTS, packageFolder])
  execFileSync('dpkg-deb', ['--root-owner-group', '-Zxz', '-z1', '--build', packageFolder, file], {
    stdio: ['ignore', 'ignore', 'inherit'],
  })
}

/** What is compiled here may call anything that the libraries here have. */
function asNewAsHere(library: string): string {
  const facts = execFileSync('dpkg-query', ['-s', library], { encoding: 'utf8' })
  const [, version] = /^Version: (?:\d+:)?([^-\n]+)/m.exec(facts)!
  return `${library} (>= ${version})`
}
