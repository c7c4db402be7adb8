// People choose for the whole desktop how large letters are.

import Gtk from 'gi://Gtk?version=3.0'

const USUAL_DPI = 96

/** Pixels as points, which grow with the letters: both are the same size where letters are as large as usual. */
export const inPoints = (pixels: number): number => (pixels * 72) / USUAL_DPI

/** How many letters fit where there is room for this many of the usual size. */
export const lettersFor = (usual: number): number => Math.floor(usual ** 2 / roomFor(usual))

/** How many pixels something needs that holds letters, and needs this many where they are as large as usual. */
export function roomFor(pixels: number): number {
  const dpi = Gtk.Settings.get_default().gtk_xft_dpi / 1024
  return dpi > 0 ? Math.round((pixels * dpi) / USUAL_DPI) : pixels
}
