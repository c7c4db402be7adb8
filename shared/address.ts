/** A server's address as it was set, ready for a path behind it. */
export const withoutEndSlash = (address: string): string => address.trim().replace(/\/+$/, '')
