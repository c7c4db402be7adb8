/** What a page asks the desktop for. */
export interface PermissionRequest {
  permission: 'media' | 'notifications' | 'fullscreen' | 'clipboard' | 'other'
  /** Of a media request; empty when the page did not say. */
  mediaTypes: ('audio' | 'video')[]
  /** Whether the application's own page asks, and not a frame or page of another origin. */
  fromAppPage: boolean
}

/**
 * Headers for the answers that pages receive: for the application's own page, for pages of a development
 * server on this machine, or for everything of one origin ("https://host").
 */
export interface ResponseHeaderRule {
  from: 'app-page' | 'development-page' | { origin: string }
  headers: Record<string, string>
}

/** Headers that a page's requests to these hosts get when they don't carry them already. */
export interface RequestHeaderRule {
  /** Host names over HTTPS; one that begins with "*." stands for all below it. */
  hosts: string[]
  headers: Record<string, string>
}

/** The body is a text, or the bytes of a file; the content type follows the file's name unless `headers` says it. */
export type SchemeAnswer =
  | { status: number; headers?: Record<string, string>; body: string }
  | { file: string; headers?: Record<string, string> }

/** What holds for the pages of all windows. Set it up before the first window is created. */
export interface Session {
  /** Without a handler every request is refused. A rejected answer refuses too. */
  handlePermissionRequests(decide: (request: PermissionRequest) => Promise<boolean>): void
  setResponseHeaders(rules: ResponseHeaderRule[]): void
  setRequestHeaders(rules: RequestHeaderRule[]): void
  /** Answers a page's requests for addresses of this scheme; a rejection, or a file that is missing, fails the request. */
  handleScheme(scheme: string, answer: (url: string) => SchemeAnswer | Promise<SchemeAnswer>): void
  clearStorage(kind: 'indexeddb'): Promise<void>
}
