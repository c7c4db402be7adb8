/*
 * Works out where a native program lies, through a function bound to the application's paths.
 * Packaged, the path is put together without a look at the disk. In a checkout the candidates are
 * compared at each call, so a new build is picked up without a restart.
 */
import { statSync } from 'node:fs'
import { join } from 'node:path'
import type { App } from '../../platform'

export interface NativeProgram {
  packageDirectory: string
  /** The program's file, with its path inside a bundle. */
  binaryName: string
  /**
   * Relative to the application's path, and considered in a checkout only.
   */
  extraDevCandidates?: string[]
}

/** Finds the programs that come with the application. A checkout uses the one that was built last. */
export function createNativePrograms(
  app: Pick<App, 'isPackaged' | 'packageResourcesPath' | 'path' | 'arch'>,
) {
  return function resolveNativeBinaryPath(program: NativeProgram): string {
    const { packageDirectory, binaryName, extraDevCandidates = [] } = program
    if (app.isPackaged) return join(app.packageResourcesPath, 'native', binaryName)

    const build = join(app.path, packageDirectory, '.build')
    const platformFolder = `${app.arch === 'arm64' ? 'arm64' : 'x86_64'}-apple-macosx`
    const first = join(build, platformFolder, 'debug', binaryName)
    const candidates = [
      first,
      join(build, platformFolder, 'release', binaryName),
      join(build, 'debug', binaryName),
      join(build, 'release', binaryName),
      ...extraDevCandidates.map((candidate) => join(app.path, candidate)),
    ]
    // Starting with the first candidate means that a path comes back even when no file exists, so
    // a result doesn't prove that the program is there.
    let newest = { path: first, builtAt: Number.NEGATIVE_INFINITY }
    for (const path of candidates) {
      const builtAt = statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? Number.NEGATIVE_INFINITY
      // A missing file counts as minus infinity and can't pass this strict comparison; with equal
      // times the earlier candidate stays.
      if (builtAt > newest.builtAt) newest = { path, builtAt }
    }
    return newest.path
  }
}
