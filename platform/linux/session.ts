/*
 * Keeps the session's settings on this side of a link, tells them to the host, and answers what
 * the host asks back. The setters each replace a part of one remembered state, which is then sent
 * whole. Questions about permissions and schemes go to the handlers that were registered here.
 */
import type { Handlers, Link } from '../hosted/link'
import type { CoreCalls, HostCalls, HostSession } from '../hosted/protocol'
import type { PermissionRequest, Session } from '../session'

const POLICY = 'Content-Security-Policy'

export function createSession(host: Link<HostCalls>, pageFolder: string) {
  const schemes = new Map<string, Parameters<Session['handleScheme']>[1]>()
  // Until a handler is set, every permission is refused.
  let decide: (request: PermissionRequest) => Promise<boolean> = async () => false
  let told: HostSession | null = null

  /** The host can make pages from the moment that it knows where their data lives. */
  function change(part: Partial<HostSession>): void {
    const before: HostSession = told ?? {
      dataFolder: '',
      pageFolder,
      pageHeaders: {},
      developmentPolicy: null,
      readableOrigins: [],
      requestHeaders: [],
      schemes: [],
    }
    told = { ...before, ...part }
    // Without a data folder nothing is sent; what was set until then goes out together with it.
    if (told.dataFolder) host.tell('session', told)
  }

  const session: Session = {
    handlePermissionRequests(handler) {
      decide = handler
    },
    setResponseHeaders(rules) {
      // Where two rules of the same kind set one header, the later rule wins.
      const headersFrom = (from: 'app-page' | 'development-page') =>
        Object.assign({}, ...rules.filter((rule) => rule.from === from).map((rule) => rule.headers))
      change({
        pageHeaders: headersFrom('app-page'),
        developmentPolicy: headersFrom('development-page')[POLICY] ?? null,
        readableOrigins: rules.flatMap(({ from, headers }) =>
          typeof from === 'object' && 'Access-Control-Allow-Origin' in headers ? [from.origin] : [],
        ),
      })
    },
    setRequestHeaders: (requestHeaders) => change({ requestHeaders }),
    handleScheme(scheme, answer) {
      schemes.set(scheme, answer)
      change({ schemes: [...schemes.keys()] })
    },
    clearStorage: () => host.ask('clearStorage'),
  }

  const handlers: Handlers<Pick<CoreCalls, 'decidePermission' | 'answerScheme'>> = {
    decidePermission: (permission, mediaTypes, fromAppPage) =>
      decide({ permission, mediaTypes, fromAppPage } as PermissionRequest),
    answerScheme(scheme, url) {
      const answer = schemes.get(scheme)
      if (!answer) throw new Error(`Nobody answers "${scheme}"`)
      return answer(url)
    },
  }

  return {
    session,
    handlers,
    setDataFolder: (dataFolder: string) => change({ dataFolder }),
    // An empty change alters nothing, but sends the whole state again if the data folder is known.
    bringBack: () => change({}),
  }
}
