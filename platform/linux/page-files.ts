/**
 * Turns the path of a request into a file below one folder, and a file's ending into the content
 * type to send with it.
 */
const contentTypes: Record<string, string> = {
  html: 'text/html',
  js: 'text/javascript',
  mjs: 'text/javascript',
  css: 'text/css',
  json: 'application/json',
  map: 'application/json',
  wasm: 'application/wasm',
  txt: 'text/plain',
  svg: 'image/svg+xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  ico: 'image/x-icon',
  woff2: 'font/woff2',
  woff: 'font/woff',
  ttf: 'font/ttf',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  mp4: 'video/mp4',
  webm: 'video/webm',
}

export function contentType(file: string): string {
  // Only what follows the last dot counts, in small letters: "a.min.JS" gives "js".
  const ending = /\.([^./]+)$/.exec(file)?.[1]?.toLowerCase() ?? ''
  return contentTypes[ending] ?? 'application/octet-stream'
}

/** The file behind a path of the page's address; null for one that would leave the page's folder. */
export function pageFile(folder: string, path: string): string | null {
  let plain: string
  try {
    plain = decodeURIComponent(path)
  } catch {
    return null
  }
  // The check needs the decoded text: "%2e%2e" and "%2f" become ".." and "/" only there.
  if (plain.split('/').includes('..') || plain.includes('\0')) return null
  return folder + (plain.startsWith('/') ? plain : `/${plain}`)
}
