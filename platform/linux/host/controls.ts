import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'

type Control = 'minimize' | 'maximize' | 'unmaximize' | 'close'

const css = `
decoration { border-radius: 0; }
.solid-csd decoration { padding: 3px; background: #f7f6f4; border: 1px solid #dcdad6; box-shadow: none; }
.wembrix-controls { margin: 0 6px; }
.wembrix-controls button {
  min-width: 22px; min-height: 22px; margin: 5px 2px; padding: 0;
  border: none; border-radius: 11px; box-shadow: none; background: transparent; color: #5b5b66;
}
.wembrix-controls button:hover { background: rgba(20, 20, 30, 0.08); color: #1c1c22; }
.wembrix-controls button:active { background: rgba(20, 20, 30, 0.16); }
`

let styled = false
export function styleWindows(): void {
  if (styled) return
  styled = true
  const provider = new Gtk.CssProvider()
  provider.load_from_data(css)
  Gtk.StyleContext.add_provider_for_screen(
    Gdk.Screen.get_default(),
    provider,
    Gtk.STYLE_PROVIDER_PRIORITY_APPLICATION,
  )
}

interface ControlsOptions {
  maximizable: boolean
  press(control: Control): void
  isMaximized(): boolean
}

/** Colours the edge that a window has where there is no compositor; without a colour it is the usual one again. */
export function createEdge(window: Native) {
  const provider = new Gtk.CssProvider()
  window.get_style_context().add_provider(provider, Gtk.STYLE_PROVIDER_PRIORITY_APPLICATION + 1)
  return (color: string): void => {
    const isColor = new Gdk.RGBA().parse(color)
    const look = isColor ? `background: ${color}; border-color: ${color};` : ''
    provider.load_from_data(`decoration { ${look} }`)
  }
}

/** The window's own buttons, on the side where this desktop has them. */
export function createControls({ maximizable, press, isMaximized }: ControlsOptions) {
  const layout: string = Gtk.Settings.get_default().gtk_decoration_layout ?? ''
  const onLeft = layout.split(':')[0]?.includes('close') ?? false

  const row = new Gtk.Box({ halign: onLeft ? Gtk.Align.START : Gtk.Align.END, valign: Gtk.Align.START })
  row.get_style_context().add_class('wembrix-controls')
  const add = (icon: string, name: string, act: () => void) => {
    const button = Gtk.Button.new_from_icon_name(`window-${icon}-symbolic`, Gtk.IconSize.MENU)
    button.get_accessible().set_name(name)
    button.set_can_focus(false)
    button.connect('clicked', act)
    if (onLeft) row.pack_end(button, false, false, 0)
    else row.add(button)
  }
  add('minimize', 'Minimize', () => press('minimize'))
  if (maximizable) add('maximize', 'Maximize', () => press(isMaximized() ? 'unmaximize' : 'maximize'))
  add('close', 'Close', () => press('close'))
  return row
}
