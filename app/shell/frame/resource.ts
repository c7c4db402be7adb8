/** A picture among the application's resources. A page that comes from a development server finds them there. */
export const resource = (path: string): string =>
  location.protocol.startsWith('http') ? `/${path}` : `res://${path}`
