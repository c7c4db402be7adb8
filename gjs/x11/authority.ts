// X servers let in whoever knows their cookie, which stands in a file of the user's.

export const COOKIE_NAME = 'MIT-MAGIC-COOKIE-1'

/** `:1`, `unix:1.0` and `somewhere:10.0` each name a host, where it is another one, and a display there. */
export function parseDisplay(name: string): { host: string; display: string } {
  const [, host = '', display = '0'] = /^(.*):(\d+)(?:\.\d+)?$/.exec(name) ?? []
  return { host: host === 'unix' ? '' : host, display }
}

/** The cookie for a display. Those of other computers stand in the same file where they share a home folder. */
export function findCookie(file: Uint8Array, display: string, computer: string): Uint8Array | null {
  const decoder = new TextDecoder()
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  let at = 0
  function field(): Uint8Array {
    const from = at + 2
    at = from + view.getUint16(at)
    return file.subarray(from, at)
  }
  let found: Uint8Array | null = null
  while (at < file.length) {
    at += 2
    const [address, number, name] = [field(), field(), field()].map((bytes) => decoder.decode(bytes))
    const cookie = field()
    if (name !== COOKIE_NAME || (number && number !== display)) continue
    if (address === computer) return cookie
    found ??= cookie
  }
  return found
}
