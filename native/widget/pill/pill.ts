// The one shape at the screen's edge.

import Gtk from 'gi://Gtk?version=3.0'
import { colors } from '../../../shared/design/tokens'
import type { Native } from '../native'
import type { Snapshot } from '../state/snapshot'

const WIDTH = 200
const HEIGHT = 40

export function createPill({ onClick }: { onClick(): void }) {
  const window = new Gtk.Window({ type: Gtk.WindowType.POPUP })
  const area = new Gtk.DrawingArea()
  window.add(area)
  window.set_default_size(WIDTH, HEIGHT)
  window.add_events(1 << 8)
  window.connect('button-press-event', () => {
    onClick()
    return true
  })
  let state: Snapshot | null = null
  area.connect('draw', (_: unknown, context: Native) => {
    const [r, g, b] = rgb(colors.inkStrong)
    context.setSourceRGB(r, g, b)
    context.paint()
    const samples = state?.phase === 'recording' ? state.audioSamples : []
    const [ar, ag, ab] = rgb(colors.accent)
    context.setSourceRGB(ar, ag, ab)
    for (const [index, sample] of samples.entries()) {
      context.rectangle(28 + index * 4, HEIGHT / 2 - sample * 14, 2, Math.max(2, sample * 28))
    }
    context.fill()
    context.$dispose()
    return true
  })

  return {
    update(next: Snapshot) {
      state = next
      window.move(next.widgetPlacement === 'left' ? 12 : 1280 - WIDTH - 12, 360)
      window.show_all()
      area.queue_draw()
    },
  }
}

function rgb(hex: string): [number, number, number] {
  const value = Number.parseInt(hex.slice(1), 16)
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255]
}
