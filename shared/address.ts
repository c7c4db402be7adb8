/** A server's address as it was set, ready for a path behind it. */
export const withoutEndSlash = (address: string): string => address.trim().replace(/\/+$/, '')

/** The page alone: what stands behind its path, or before its host, can be the key to somebody's account. */
export const pageOf = (address: string): string =>
  address.replace(/[?#].*/s, '').replace(/^([a-z][a-z\d+.-]*:\/\/)[^/]*@/i, '$1')

/** "https://mail.example/" or, as browsers show it, "mail.example/". */
const ADDRESS = /^\P{L}*([a-z][a-z\d+.-]*:\/\/|[\w-]+[.:][\w.:-]*\/)/iu

/** The same text, with no more of each web address in it than its page. */
export const withoutKeys = (text: string): string =>
  text.replace(/\S+/g, (word) => (ADDRESS.test(word) ? pageOf(word) : word))
