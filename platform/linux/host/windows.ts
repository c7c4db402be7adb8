/*
 * Draws the application's windows with GTK 3 and answers the core's calls about them. Each window
 * is a Gtk.Window around one web page, kept in a map under the id that came with its creation.
 * Calls arrive through the handlers, which look the id up and pass the work to GTK or to the page.
 * In the other direction, signals from GTK become messages to the core about the window's state, a
 * wish to close it, and its end. A window leaves the map just before its widget is destroyed, so a
 * late call finds nothing to act on.
 */
import cairo from 'gi://cairo'
import Gdk from 'gi://Gdk?version=3.0'
import GdkPixbuf from 'gi://GdkPixbuf?version=2.0'
import GdkX11 from 'gi://GdkX11?version=3.0'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import type { Handlers, Link } from '../../hosted/link'
import type {
  CoreCalls,
  HostCalls,
  HostWindowOptions,
  WindowCommand,
  WindowState,
} from '../../hosted/protocol'
import { createControls, createEdge, styleWindows } from './controls'
import { createPage, type Page } from './page'
import type { Web } from './web'

/** Window managers copy the icon before they show a window, and a large one takes them longer than all the rest. */
const ICON_SIZE = 128

/** The pixels that a window's two edges take where there is no compositor. */
const EDGES = 8

interface HostWindow {
  gtk: Native
  page: Page
  command(name: WindowCommand): void
}

type WindowCalls = Pick<
  HostCalls,
  | 'createWindow'
  | 'load'
  | 'window'
  | 'setFullScreen'
  | 'setShownInTaskbar'
  | 'setBounds'
  | 'setIgnoreMouse'
  | 'startFileDrag'
  | 'evaluate'
  | 'insertText'
  | 'edit'
  | 'reload'
  | 'setZoomLevel'
  | 'setBackgroundThrottling'
  | 'toggleDeveloperTools'
  | 'lockDeveloperTools'
>

export function createWindows({ core, web }: { core: Link<CoreCalls>; web: Web }) {
  const windows = new Map<number, HostWindow>()
  let windowClass = 'wembrix'

  // Builds the window without showing it; that takes a `show` or `showInactive` command. What
  // shapes the native window, such as its visual and its title bar, has to be set before `realize`
  // creates it further down.
  function createWindow(id: number, options: HostWindowOptions): HostWindow {
    const room = smallestScreen()
    const width = Math.min(options.width, room.width)
    const height = Math.min(options.height, room.height)
    const gtk = new Gtk.Window({
      title: options.title,
      default_width: width,
      default_height: height,
      resizable: options.resizable !== false,
      accept_focus: !options.panel,
    })
    // A window of fixed size can't be maximized either, whatever `maximizable` says. This holds
    // for the double click and for the controls.
    const canMaximize = options.maximizable !== false && options.resizable !== false
    gtk.set_wmclass(windowClass, windowClass)
    if (options.icon) gtk.set_icon(GdkPixbuf.Pixbuf.new_from_file_at_size(options.icon, ICON_SIZE, ICON_SIZE))
    // The visual with an alpha channel is what lets parts of the window be transparent. Without
    // one the default visual stays.
    const visual = gtk.get_screen().get_rgba_visual()
    if (visual) gtk.set_visual(visual)
    // Keeps GTK from painting the theme's background behind the page, which would show through its
    // transparent parts.
    gtk.set_app_paintable(true)

    const page = createPage({
      id,
      core,
      web,
      bridge: options.bridge,
      // The call brings no position, so the pointer is asked for it. The 1 is the left mouse
      // button, whose release ends the move.
      onDragStart() {
        const { x, y } = pointer()
        gtk.begin_move_drag(1, x, y, Gdk.CURRENT_TIME)
      },
      // `state` is a constant declared further down. That works because this runs at a double
      // click, long after it has got its value.
      onDoubleClick: () => canMaximize && command(state().maximized ? 'unmaximize' : 'maximize'),
      onColorWanted: createEdge(gtk),
    })
    // With a compositor the page's own background is fully transparent, and what lies behind the
    // window can show through. Without one there is nothing to blend with, so it is opaque white.
    page.view.set_background_color(
      new Gdk.RGBA({ red: 1, green: 1, blue: 1, alpha: gtk.is_composited() ? 0 : 1 }),
    )

    const layers = new Gtk.Overlay()
    layers.add(page.view)
    if (options.panel) {
      gtk.set_decorated(false)
      gtk.set_keep_above(true)
      gtk.set_skip_taskbar_hint(true)
      gtk.set_type_hint(Gdk.WindowTypeHint.UTILITY)
    } else {
      styleWindows()
      // An empty title bar leaves the frame to the application, with the shadow and the edges that resize it.
      const bar = new Gtk.Box({ no_show_all: true })
      gtk.set_titlebar(bar)
      bar.hide()
    }
    if (options.frame === 'controls') {
      layers.add_overlay(
        createControls({
          maximizable: canMaximize,
          // Closing is for the core to decide, just as with the window manager's own close request
          // below. The other buttons act at once.
          press: (name) => (name === 'close' ? core.tell('closeRequested', id) : command(name)),
          isMaximized: () => state().maximized,
        }),
      )
    }
    gtk.add(layers)
    // Shows the contents only. Calling it on the window itself would bring that on the screen too.
    layers.show_all()
    if (options.minWidth || options.minHeight) {
      // The page's smallest size is also the window's, as GTK makes no window smaller than its
      // contents need. -1 sets no limit: a `minWidth` of 400 alone gives 400 and -1. The cap by
      // `room` keeps the minimum from forcing a window beyond the smallest screen.
      page.view.set_size_request(
        Math.min(options.minWidth ?? -1, room.width),
        Math.min(options.minHeight ?? -1, room.height),
      )
    }

    // Laid out before it is seen, the page is there as soon as the window is.
    gtk.realize()
    gtk.size_allocate(new Gdk.Rectangle({ width, height }))

    // Without a native window there are no flags, so minimized, maximized and full screen all read
    // as false.
    const flags = () => gtk.get_window()?.get_state() ?? 0
    const has = (flag: number) => (flags() & flag) !== 0
    const state = (): WindowState => {
      const [x, y] = gtk.get_position()
      const [width, height] = gtk.get_size()
      return {
        visible: gtk.get_visible(),
        focused: gtk.is_active,
        minimized: has(Gdk.WindowState.ICONIFIED),
        maximized: has(Gdk.WindowState.MAXIMIZED),
        fullScreen: has(Gdk.WindowState.FULLSCREEN),
        bounds: { x, y, width, height },
      }
    }
    let told = ''
    // One change sets off several signals, so a state is told only if its text differs from the
    // last one. Returning false lets GTK go on with the event; true would end its handling here.
    const report = () => {
      const now = state()
      const text = JSON.stringify(now)
      if (text !== told) core.tell('windowState', id, now)
      told = text
      return false
    }
    for (const signal of ['notify::is-active', 'notify::visible', 'window-state-event', 'size-allocate']) {
      gtk.connect_after(signal, report)
    }
    // GTK tells nobody of a move once it has dealt with it, so this signal has to be heard before.
    gtk.connect('configure-event', report)
    // True keeps GTK from destroying the window by itself. It stays until a command or the page
    // closes it.
    gtk.connect('delete-event', () => {
      core.tell('closeRequested', id)
      return true
    })
    // The `close` command ends here too: `try_close` lets the page object first, and this signal
    // comes only if it doesn't.
    page.view.connect('close', () => destroy())

    // Can be called twice, by the page and by a command. Only the first call finds the id in the
    // map, so `closed` is told once.
    function destroy(): void {
      if (!windows.delete(id)) return
      gtk.destroy()
      core.tell('closed', id)
    }

    // Window managers compare this time with the user's last action and may refuse the focus to an
    // older one. The X server's present time counts as new.
    const present = () => {
      const time = gtk.get_window() ? GdkX11.x11_get_server_time(gtk.get_window()) : Gdk.CURRENT_TIME
      gtk.present_with_time(time)
    }

    function command(name: WindowCommand): void {
      switch (name) {
        case 'show':
          // The setting outlasts the call, so both ways of showing set it anew. Otherwise a window
          // once shown inactive would stay so for `show`.
          gtk.set_focus_on_map(true)
          gtk.show()
          // Some window managers leave it on its workspace, where whoever asks for it from another one looks in vain.
          gtk.get_window().move_to_current_desktop()
          return present()
        case 'showInactive':
          gtk.set_focus_on_map(false)
          return gtk.show()
        case 'hide':
          return gtk.hide()
        case 'focus':
        case 'moveToTop':
          // `present` would also show a hidden window, and these two commands must not.
          return gtk.get_visible() ? present() : undefined
        case 'blur':
          return gtk.get_window()?.lower()
        case 'minimize':
          return gtk.iconify()
        case 'restore':
          return gtk.deiconify()
        case 'maximize':
          return gtk.maximize()
        case 'unmaximize':
          return gtk.unmaximize()
        case 'close':
          return page.view.try_close()
        case 'destroy':
          return destroy()
      }
    }
    return { gtk, page, command }
  }

  /** Commands to a window that has gone in the meantime do nothing; questions about it fail. */
  const on = (id: number, act: (window: HostWindow) => void) => {
    const window = windows.get(id)
    if (window) act(window)
  }
  const pageOf = (id: number): Page => {
    const window = windows.get(id)
    if (!window) throw new Error('The window is closed')
    return window.page
  }

  const handlers: Handlers<WindowCalls> = {
    createWindow: (id, options) => void windows.set(id, createWindow(id, options)),
    load: (id, content) => on(id, ({ page }) => page.load(content)),
    window: (id, name) => on(id, ({ command }) => command(name)),
    setFullScreen: (id, full) => on(id, ({ gtk }) => (full ? gtk.fullscreen() : gtk.unfullscreen())),
    setShownInTaskbar: (id, shown) => on(id, ({ gtk }) => gtk.set_skip_taskbar_hint(!shown)),
    setBounds: (id, { x, y, width, height }) =>
      on(id, ({ gtk }) => {
        gtk.move(x, y)
        gtk.resize(width, height)
      }),
    // With an empty region no point of the window takes input, and clicks go to what lies below.
    // Null makes the whole window take it again.
    setIgnoreMouse: (id, ignore) =>
      on(id, ({ gtk }) => gtk.input_shape_combine_region(ignore ? new cairo.Region() : null)),
    startFileDrag: (id, file, image) => on(id, ({ gtk }) => dragFile(gtk, file, image)),

    evaluate: (id, expression) => pageOf(id).evaluate(expression),
    insertText: (id, text) => pageOf(id).insertText(text),
    edit: (id, name) => on(id, ({ page }) => page.edit(name)),
    reload: (id, bypassCache) => on(id, ({ page }) => page.reload(bypassCache)),
    setZoomLevel: (id, level) => on(id, ({ page }) => page.setZoomLevel(level)),
    setBackgroundThrottling: (id, throttled) => on(id, ({ page }) => page.setBackgroundThrottling(throttled)),
    toggleDeveloperTools: (id) => on(id, ({ page }) => page.toggleDeveloperTools()),
    lockDeveloperTools: (id) => on(id, ({ page }) => page.lockDeveloperTools()),
  }

  return {
    handlers,
    /** The name under which taskbars and other programs know the windows created from now on. */
    setClass(name: string): void {
      windowClass = name
    },
  }
}

/** What a window can fill on every screen. A larger one would have parts that nobody can reach. */
function smallestScreen(): { width: number; height: number } {
  const display = Gdk.Display.get_default()
  const areas = Array.from({ length: display.get_n_monitors() }, (_, index) =>
    display.get_monitor(index).get_workarea(),
  )
  // The least width and the least height may come from different screens: work areas of 1920 ×
  // 1040 and 1080 × 1880 give 1072 × 1032.
  return {
    width: Math.min(...areas.map((area) => area.width)) - EDGES,
    height: Math.min(...areas.map((area) => area.height)) - EDGES,
  }
}

function pointer(): { x: number; y: number } {
  const [, x, y] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position()
  return { x, y }
}

function dragFile(gtk: Native, file: string, image: string): void {
  const { x, y } = pointer()
  const targets = Gtk.TargetList.new([])
  targets.add_uri_targets(0)
  const handler = gtk.connect('drag-data-get', (_: unknown, _context: unknown, data: Native) => {
    data.set_uris([`file://${file.split('/').map(encodeURIComponent).join('/')}`])
  })
  const context = gtk.drag_begin_with_coordinates(targets, Gdk.DragAction.COPY, 1, null, x, y)
  const loader = new GdkPixbuf.PixbufLoader()
  // The image comes as a data URL, and what follows its first comma is the base64 text. Without a
  // comma, `indexOf` gives -1 and the whole text is taken. The loader has to be closed before its
  // picture is complete.
  loader.write(GLib.base64_decode(image.slice(image.indexOf(',') + 1)))
  loader.close()
  Gtk.drag_set_icon_pixbuf(context, loader.get_pixbuf(), 0, 0)
  gtk.connect('drag-end', () => gtk.disconnect(handler))
}
