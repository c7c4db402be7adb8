/**
 * A picture among the application's resources. A page that comes from a development server finds them there; the
 * first content is drawn while the page is built, where there is no address yet.
 */
export const resource = (path: string): string =>
  globalThis.location?.protocol.startsWith('http') ? `/${path}` : `res://${path}`
