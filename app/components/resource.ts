/**
 * The address of a picture among the application's resources. A page that comes from a development server finds them
 * there. There is no address yet while the page is built, when its first content is drawn.
 */
export const resource = (path: string): string =>
  globalThis.location?.protocol.startsWith('http') ? `/${path}` : `res://${path}`
