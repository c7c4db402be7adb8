import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import WebKit from 'gi://WebKit2?version=4.1'
import type { Native } from '../../../gjs/native'
import type { Link } from '../../hosted/link'
import type { CoreCalls, HostWindowOptions } from '../../hosted/protocol'
import type { EditCommand, PageContent } from '../../window'
import { asked } from './asked'
import { frameScript, policyScript } from './frame-script'
import { passOnPermissionRequests } from './permissions'
import { PAGE_ORIGIN, setFeatures, type Web } from './web'

/** Scripts of the window itself run apart from the page's own and can't be reached by it. */
const FRAME_WORLD = 'frame'

const editCommands: Record<EditCommand, string> = {
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  delete: 'Delete',
  selectAll: 'SelectAll',
}

/** What slows a page down while nobody sees it. */
const THROTTLING = [
  'HiddenPageDOMTimerThrottling',
  'PageVisibilityBasedProcessSuppression',
  'DOMTimersThrottling',
]

/** A page that lived this long has not failed to start. */
const STABLE_PAGE_MS = 10_000
/** A page that failed to start is begun again after a pause, which doubles each time up to the longest. */
const FIRST_PAUSE_MS = 500
const LONGEST_PAUSE_MS = 10_000

interface PageDeps {
  id: number
  core: Link<CoreCalls>
  web: Web
  bridge: HostWindowOptions['bridge']
  /** The mouse pulls at a part of the page that moves the window. */
  onDragStart(): void
  onDoubleClick(): void
  /** The page wants a colour around it, or none in particular (""). */
  onColorWanted(color: string): void
}

/** One window's page: what it may load, what it is given, and what it is told to do. */
export function createPage({ id, core, web, bridge, onDragStart, onDoubleClick, onColorWanted }: PageDeps) {
  const view: Native = web.takeView()
  const scripts: Native = view.get_user_content_manager()
  const settings: Native = view.get_settings()
  const inspector: Native = view.get_inspector()
  /** The one address outside the application's own page that may be shown: a development server's. */
  let allowed: string | null = null
  let toolsLocked = false
  let toolsOpen = false
  // The data for the first load came with the window.
  let bridgeData: { value: unknown } | null = { value: bridge?.data }
  let ownLoad = false
  let arrived = false
  let refused: string | null = null
  let failedStarts = 0
  let begunAt = Date.now()
  let nextStart: number | undefined

  const isOwn = (url: string) =>
    url.startsWith(`${PAGE_ORIGIN}/`) || (allowed !== null && url.startsWith(allowed))

  const refuse = (decision: Native, url: string) => {
    refused = url
    decision.ignore()
    core.tell('linkRequested', id, url)
  }

  async function prepareLoad(): Promise<void> {
    const data = bridgeData ? bridgeData.value : await core.ask('bridgeData', id)
    bridgeData = null
    scripts.remove_all_scripts()
    inject(frameScript, FRAME_WORLD)
    if (allowed) inject(policyScript(web.developmentPolicy()), FRAME_WORLD)
    if (bridge) inject(`((bridgeData) => {\n${bridge.script}\n})(${JSON.stringify(data)})`, null)
  }

  /** The script runs before the page's own at its next load, and never in a frame. */
  function inject(source: string, world: string | null): void {
    const where = [WebKit.UserContentInjectedFrames.TOP_FRAME, WebKit.UserScriptInjectionTime.START]
    scripts.add_script(
      world
        ? WebKit.UserScript.new_for_world(source, ...where, world, null, null)
        : WebKit.UserScript.new(source, ...where, null, null),
    )
  }

  function decideNavigation(decision: Native): boolean {
    const action = decision.get_navigation_action()
    const url: string = action.get_request().get_uri()
    // An empty page has no answer to decide on. The one that a frame begins with is nothing that it goes to.
    if (url.startsWith('about:') && !ownLoad) {
      decision.ignore()
      return true
    }
    // Frames load from the web as far as the page's policy lets them; whether this is one shows at the answer.
    if (isOwn(url) || /^(https?|about|blob|data):/.test(url)) return false
    // Mail and the like leave the application at a click, never because a script wants them to.
    if (action.is_user_gesture()) refuse(decision, url)
    else decision.ignore()
    return true
  }

  function decideAnswer(decision: Native): boolean {
    if (!decision.is_main_frame_main_resource() || ownLoad) return false
    const url: string = decision.get_request().get_uri()
    if (isOwn(url)) {
      // Every load of the page gets a line to the core of its own, so the core is asked first. A jump within the
      // page has no answer, and keeps the line that it has.
      prepareLoad().then(
        () => decision.use(),
        () => decision.ignore(),
      )
    } else refuse(decision, url)
    return true
  }

  // Undo and redo are the only usual keys of text fields that the view leaves to its window. The page comes first.
  view.connect_after('key-press-event', (_: unknown, event: Native) => {
    const held = event.get_state()[1] & Gtk.accelerator_get_default_mod_mask()
    const withShift = Gdk.ModifierType.CONTROL_MASK | Gdk.ModifierType.SHIFT_MASK
    if (Gdk.keyval_to_lower(event.get_keyval()[1]) !== Gdk.KEY_z) return false
    if (held !== Gdk.ModifierType.CONTROL_MASK && held !== withShift) return false
    view.execute_editing_command(held === withShift ? editCommands.redo : editCommands.undo)
    return true
  })

  view.connect('decide-policy', (_: unknown, decision: Native, type: number) => {
    if (type === WebKit.PolicyDecisionType.NAVIGATION_ACTION) return decideNavigation(decision)
    if (type === WebKit.PolicyDecisionType.RESPONSE) return decideAnswer(decision)
    refuse(decision, decision.get_navigation_action().get_request().get_uri())
    // Nothing was begun here, so that no failed load will follow.
    refused = null
    return true
  })

  // A script wants to open a window.
  view.connect('create', (_: unknown, action: Native) => {
    core.tell('linkRequested', id, action.get_request().get_uri())
    return null
  })

  view.connect('load-changed', (_: unknown, event: number) => {
    if (!ownLoad && !isOwn(view.get_uri() ?? '')) return
    if (event === WebKit.LoadEvent.COMMITTED) {
      arrived = true
      // A page is drawn only in a window that is shown, and brings its first content with it.
      core.tell('readyToShow', id)
    }
    // A load that was refused, or that another one took the place of, finishes too.
    if (event !== WebKit.LoadEvent.FINISHED || !arrived) return
    arrived = false
    core.tell('loaded', id)
  })
  // A page that can't be reached leaves the present one standing. Refused addresses end here, too.
  view.connect('load-failed', (_: unknown, _event: number, url: string) => {
    if (!isOwn(url) && url !== refused) core.tell('linkRequested', id, url)
    refused = null
    return true
  })
  view.connect('web-process-terminated', (_: unknown, reason: number) => {
    if (reason === WebKit.WebProcessTerminationReason.TERMINATED_BY_API) return
    core.tell('pageGone', id)
    failedStarts = Date.now() - begunAt < STABLE_PAGE_MS ? failedStarts + 1 : 0
    const pause = Math.min(FIRST_PAUSE_MS * 2 ** (failedStarts - 1), LONGEST_PAUSE_MS)
    nextStart = setTimeout(
      () => {
        begunAt = Date.now()
        view.reload()
      },
      failedStarts === 0 ? 0 : pause,
    )
  })
  view.connect('destroy', () => clearTimeout(nextStart))
  view.connect('notify::title', () => core.tell('titleChanged', id, view.get_title() ?? ''))

  passOnPermissionRequests({
    view,
    core,
    showsOwnPage: () => isOwn(view.get_uri() ?? ''),
    evaluate: (expression) => run(`return ${expression}`, FRAME_WORLD),
  })
  // No script asks the user anything: a film's frame would ask in the application's name. What has no answer counts as
  // "no", also to whether a page may close that wants to stay open.
  view.connect('script-dialog', (_: unknown, dialog: Native) => {
    // The script waits until the dialog is closed. Closed before this returns, it takes the whole program along.
    setTimeout(() => dialog.close())
    return true
  })
  // Going back and reloading are no commands of this application; those for text are.
  view.connect('context-menu', (_: unknown, _menu: unknown, _event: unknown, hit: Native) => {
    return !hit.context_is_editable() && !hit.context_is_selection()
  })

  inspector.connect('attach', () => toolsLocked)
  inspector.connect('open-window', () => toolsLocked)
  inspector.connect('closed', () => {
    toolsOpen = false
  })

  scripts.connect(`script-message-received::frame`, (_: unknown, result: Native) => {
    const message: string = result.get_js_value().to_string()
    if (message === 'drag') onDragStart()
    if (message === 'toggle') onDoubleClick()
    if (message.startsWith('color ')) onColorWanted(message.slice('color '.length))
  })
  scripts.register_script_message_handler_in_world('frame', FRAME_WORLD)

  /** Runs an async function's body in the page and gives what it returns. */
  async function run(body: string, world: string | null): Promise<unknown> {
    const value: Native = await asked(
      (done) => view.call_async_javascript_function(body, -1, null, world, null, null, done),
      (result) => view.call_async_javascript_function_finish(result),
    )
    return value.is_undefined() ? undefined : JSON.parse(value.to_json(0) ?? 'null')
  }

  return {
    view,
    load(content: PageContent): void {
      ownLoad = 'html' in content
      if ('page' in content) view.load_uri(`${PAGE_ORIGIN}/${content.page}`)
      else if ('url' in content) {
        allowed = `${content.url.split('/').slice(0, 3).join('/')}/`
        view.load_uri(content.url)
      } else void prepareLoad().then(() => view.load_html(content.html, null))
    },
    evaluate: (expression: string) => run(`return (${expression}\n)`, null),
    async insertText(text: string): Promise<void> {
      const typed = await run(
        `return document.execCommand('insertText', false, ${JSON.stringify(text)})`,
        FRAME_WORLD,
      )
      if (!typed) throw new Error('Nothing in the page takes text now')
    },
    edit: (command: EditCommand) => view.execute_editing_command(editCommands[command]),
    reload: (bypassCache: boolean) => (bypassCache ? view.reload_bypass_cache() : view.reload()),
    setZoomLevel: (level: number) => view.set_zoom_level(1.2 ** level),
    setBackgroundThrottling: (on: boolean) => setFeatures(settings, THROTTLING, on),
    toggleDeveloperTools(): void {
      if (toolsLocked) return
      settings.enable_developer_extras = true
      if (toolsOpen) inspector.close()
      else inspector.show()
      toolsOpen = !toolsOpen
    },
    lockDeveloperTools(): void {
      toolsLocked = true
      settings.enable_developer_extras = false
      inspector.close()
    },
  }
}
export type Page = ReturnType<typeof createPage>
