import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Soup from 'gi://Soup?version=3.0'
import WebKit from 'gi://WebKit2?version=4.1'
import type { Native } from '../../../gjs/native'
import { errorText } from '../../../shared/error-text'
import type { Link } from '../../hosted/link'
import type { CoreCalls, HostSession } from '../../hosted/protocol'
import { contentType, pageFile } from '../page-files'
import { asked } from './asked'

/** The application's own page lives here, apart from every site and file. */
export const PAGE_ORIGIN = 'app://wembrix'

/** Everything that the pages of all windows have in common. */
export function createWeb(core: Link<CoreCalls>) {
  let session: HostSession | null = null
  let context: Native = null
  let spare: Native = null
  // The first use of the engine's library costs the most: it is over before the core has anything to say.
  let settings: Native | null = pageSettings()
  const schemes = new Set<string>()

  function configure(next: HostSession): void {
    session = next
    context ??= createContext(next.dataFolder)
    context.send_message_to_all_extensions(WebKit.UserMessage.new('request-headers', requestHeaders()))
    for (const scheme of next.schemes) {
      if (schemes.has(scheme)) continue
      schemes.add(scheme)
      context.register_uri_scheme(scheme, (request: Native) => void askCore(scheme, request))
    }
    spare ??= warmUp()
  }

  function createContext(dataFolder: string): Native {
    for (const [name, value] of Object.entries({
      ...LATE_COMPILATION,
      ...FREED_MEMORY,
      ...ONE_SOUND_SERVER,
    })) {
      GLib.setenv(name, value, true)
    }
    const created = new WebKit.WebContext({
      memory_pressure_settings: memoryManners(),
      website_data_manager: new WebKit.WebsiteDataManager({
        base_data_directory: `${dataFolder}/page`,
        base_cache_directory: `${dataFolder}/page/cache`,
      }),
    })
    created.register_uri_scheme('app', servePage)
    created.connect('initialize-web-extensions', () => {
      created.set_web_extensions_directory(`${programFolder()}/extension`)
      created.set_web_extensions_initialization_user_data(requestHeaders())
    })
    const security = created.get_security_manager()
    security.register_uri_scheme_as_secure('app')
    security.register_uri_scheme_as_cors_enabled('app')
    return created
  }

  function requestHeaders(): Native {
    const rules = (session?.requestHeaders ?? []).flatMap(({ hosts, headers }) =>
      hosts.flatMap((host) => Object.entries(headers).map(([name, value]) => [host, name, value])),
    )
    return new GLib.Variant('a(sss)', rules)
  }

  /** Starts the process in which the first page will run. */
  function warmUp(): Native {
    const view = createView()
    view.load_uri('about:blank')
    return view
  }

  function createView(): Native {
    const view = new WebKit.WebView({
      web_context: context,
      user_content_manager: new WebKit.UserContentManager(),
      settings: settings ?? pageSettings(),
    })
    settings = null
    return view
  }

  function servePage(request: Native): void {
    const file = pageFile(session?.pageFolder ?? '', request.get_path())
    if (file) sendFile(request, file, session?.pageHeaders ?? {})
    else request.finish_error(new GLib.Error(Gio.io_error_quark(), Gio.IOErrorEnum.NOT_FOUND, 'Not found'))
  }

  async function askCore(scheme: string, request: Native): Promise<void> {
    try {
      const answer = await core.ask('answerScheme', scheme, request.get_uri())
      if ('file' in answer) return sendFile(request, answer.file, answer.headers ?? {})
      const bytes = new TextEncoder().encode(answer.body)
      const stream = Gio.MemoryInputStream.new_from_bytes(GLib.Bytes.new(bytes))
      respond(
        request,
        { stream, length: bytes.length, status: answer.status, type: 'text/plain' },
        answer.headers,
      )
    } catch (error) {
      fail(request, error)
    }
  }

  return {
    configure,
    /** The content policy for pages of a development server. */
    developmentPolicy: () => session?.developmentPolicy ?? null,
    /** A page's view, not in any window yet. */
    takeView(): Native {
      const view = spare ?? createView()
      spare = null
      view.set_cors_allowlist(session?.readableOrigins.map((origin) => `${origin}/*`) ?? null)
      return view
    },
    async clearStorage(): Promise<void> {
      const manager = context.get_website_data_manager()
      await asked(
        (done) => manager.clear(WebKit.WebsiteDataTypes.INDEXEDDB_DATABASES, 0, null, done),
        (result) => manager.clear_finish(result),
      )
    },
  }
}
export type Web = ReturnType<typeof createWeb>

/**
 * The engine compiles what was called a few hundred times. Most of a page's functions get there while it starts, and
 * rest from then on. Ten times later it still compiles what is busy, and spares 8 MB. The engine's processes read this.
 */
const LATE_COMPILATION = {
  JSC_thresholdForJITAfterWarmUp: '5000',
  JSC_thresholdForOptimizeAfterWarmUp: '10000',
}

/** The C library would keep memory apart for each of the engine's threads, and megabytes that only the start needed. */
const FREED_MEMORY = {
  MALLOC_ARENA_MAX: '1',
  MALLOC_TRIM_THRESHOLD_: '131072',
}

/**
 * PipeWire lists each microphone a second time, beside its PulseAudio server. The engine would take the first one, and
 * PipeWire 1.4 delivers a single sample a second there. With a name that no PipeWire has, only the other one is left.
 */
const ONE_SOUND_SERVER = { PIPEWIRE_REMOTE: 'none' }

/**
 * Left to itself, the engine gives nothing back before the whole computer runs short. This way it clears up four times
 * a minute from 50 MB on. Its thorough way waits for 800 MB: it halts a page with a long history for two seconds.
 */
function memoryManners(): Native {
  const manners = new WebKit.MemoryPressureSettings()
  manners.set_memory_limit(1000)
  manners.set_conservative_threshold(0.05)
  manners.set_strict_threshold(0.8)
  manners.set_poll_interval(15)
  return manners
}

const REFUSED_FEATURES = [
  // These would let a page read what was copied anywhere. People paste by keys and menus.
  'DOMPasteAllowed',
  'DOMPasteAccessRequests',
  // These connect to a host before anything is wanted of it, and the film player names those of advertisers.
  'LinkPreconnect',
  'LinkPreconnectEarlyHints',
  'LinkDNSPrefetch',
  // The thread that decodes a moving picture ahead never ends, and keeps up to 30 MB of it while the page lives.
  'AnimatedImageAsyncDecoding',
]

function pageSettings(): Native {
  const settings = new WebKit.Settings({
    enable_media_stream: true,
    enable_webrtc: true,
    enable_back_forward_navigation_gestures: false,
    enable_page_cache: false,
    // Frames of embedded films would have it too. The page copies by way of the core, and people by keys and menus.
    javascript_can_access_clipboard: false,
    media_playback_requires_user_gesture: false,
  })
  setFeatures(settings, REFUSED_FEATURES, false)
  return settings
}

let features: Map<string, Native> | null = null

/** Switches what the engine has no setting of its own for. */
export function setFeatures(settings: Native, names: string[], on: boolean): void {
  // The engine lists hundreds of features, and the first window waits meanwhile.
  features ??= listFeatures()
  for (const name of names) if (features.has(name)) settings.set_feature_enabled(features.get(name), on)
}

/** The engine's features by name; none before version 2.42. */
function listFeatures(): Map<string, Native> {
  const list = WebKit.Settings.get_all_features?.()
  const all = Array.from({ length: list?.get_length() ?? 0 }, (_, index) => list.get(index))
  return new Map(all.map((feature) => [feature.get_identifier(), feature]))
}

/** Where this program and what belongs to it were built to. */
const programFolder = (): string => GLib.path_get_dirname(GLib.filename_from_uri(import.meta.url)[0])

function sendFile(request: Native, path: string, headers: Record<string, string>): void {
  try {
    const file = Gio.File.new_for_path(path)
    const length = file.query_info('standard::size', Gio.FileQueryInfoFlags.NONE, null).get_size()
    respond(request, { stream: file.read(null), length, status: 200, type: contentType(path) }, headers)
  } catch (error) {
    fail(request, error)
  }
}

function respond(
  request: Native,
  { stream, length, status, type }: { stream: Native; length: number; status: number; type: string },
  headers: Record<string, string> = {},
): void {
  const response = WebKit.URISchemeResponse.new(stream, length)
  response.set_status(status, null)
  response.set_content_type(type)
  const list = Soup.MessageHeaders.new(Soup.MessageHeadersType.RESPONSE)
  for (const [name, value] of Object.entries(headers)) list.append(name, value)
  response.set_http_headers(list)
  request.finish_with_response(response)
}

function fail(request: Native, error: unknown): void {
  request.finish_error(new GLib.Error(Gio.io_error_quark(), Gio.IOErrorEnum.FAILED, errorText(error)))
}
