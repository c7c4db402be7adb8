const LOOPBACK = ['localhost', '127.0.0.1', '[::1]']

/** An address that may be opened or loaded: https, or http on this machine in development. */
export function isWebAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return protocol === 'https:' || (protocol === 'http:' && LOOPBACK.includes(hostname))
}
