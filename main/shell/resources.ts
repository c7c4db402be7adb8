import { resolve, sep } from 'node:path'
import type { SchemeAnswer } from '../../platform'

const NOT_FOUND: SchemeAnswer = { status: 404, body: 'Resource not found' }

/** Serves the page the application's own pictures: "res://icons/icon.svg" is the file "icons/icon.svg" below the root. */
export function createResourceAnswers(root: string) {
  return (url: string): SchemeAnswer => {
    let file: string
    try {
      const { host, pathname } = new URL(url)
      file = resolve(root, decodeURIComponent(host), `.${sep}${decodeURIComponent(pathname.slice(1))}`)
    } catch {
      return NOT_FOUND
    }
    return file.startsWith(root + sep) ? { file } : NOT_FOUND
  }
}
