// The look of cards, menus and banners, for GTK.

import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import { colors, motion, radii, type } from '../../../shared/design/tokens'
import { inPoints } from './text-size'

// Sizes in points follow the desktop's text size.
const text = ([size]: readonly [number, number], weight = 400) =>
  `font-size: ${inPoints(size)}pt; font-weight: ${weight};`
/**
 * Builds a minimum size in points, so a box that holds letters grows with them. One number makes a
 * square: 28 for a round button becomes 28 * 72 / 96 = 21pt each way, while 27 and 32 for a score
 * become 20.25pt by 24pt. It sets a lower bound, so longer content still widens the box. The
 * closing semicolon lets a rule put another declaration right behind it.
 */
const atLeast = (width: number, height = width) =>
  `min-width: ${inPoints(width)}pt; min-height: ${inPoints(height)}pt;`

// The user's desktop theme must not reach in, so every node begins from nothing.
const css = `
.wembrix, .wembrix * { all: unset; }
.wembrix { font-family: ${type.family}; ${text(type.body)} color: ${colors.ink}; }

.wembrix .surface { background-color: ${colors.card}; border-radius: ${radii.card}px; }
.wembrix.floating .surface {
  box-shadow: 0 0 0 1px alpha(${colors.inkStrong}, 0.06), 0 1px 4px alpha(${colors.inkStrong}, 0.08),
    0 6px 10px alpha(${colors.inkStrong}, 0.2);
}
.wembrix.shaped .surface { border: 1px solid ${colors.lineStrong}; }
.wembrix .surface.dark { background-color: ${colors.inkStrong}; color: ${colors.paper}; }
.wembrix.shaped .surface.dark { border-color: ${colors.inkSoft}; }
.wembrix.floating .surface.dark {
  box-shadow: 0 0 0 1px alpha(${colors.card}, 0.24), 0 6px 10px alpha(${colors.inkStrong}, 0.3);
}
.wembrix .surface.dark.hint { border-radius: ${radii.control}px; }

.wembrix .title { ${text([15, 20], 600)} color: ${colors.inkStrong}; }
.wembrix .body { ${text([13, 18])} color: ${colors.inkSoft}; }
.wembrix .caption { ${text(type.caption)} color: ${colors.inkSoft}; }
.wembrix .strong { font-weight: 600; color: ${colors.inkStrong}; }
.wembrix .dark .body { color: ${colors.paper}; }
.wembrix .dark .caption { color: ${colors.inkFaint}; }

.wembrix button { border-radius: ${radii.control}px; transition: background-color ${motion.fast}ms cubic-bezier(${motion.easing}); }
.wembrix button:focus { outline: none; }
.wembrix .primary { background-color: ${colors.inkStrong}; color: ${colors.card}; padding: 8px 14px; ${text([13, 18], 600)} }
.wembrix .primary:hover { background-color: ${colors.ink}; }
.wembrix .primary:active { background-color: #000; }
.wembrix .primary:disabled { background-color: ${colors.line}; color: ${colors.inkFaint}; }
.wembrix .secondary { background-color: ${colors.paper}; padding: 8px 14px; ${text([13, 18], 500)} }
.wembrix .secondary:hover { background-color: ${colors.line}; }
.wembrix .round { border-radius: 999px; ${atLeast(28)} }
.wembrix .round:hover { background-color: ${colors.paper}; }
.wembrix .round:active, .wembrix .round.chosen { background-color: ${colors.accentSoft}; }
.wembrix .dark .round:hover { background-color: alpha(${colors.card}, 0.12); }
.wembrix .tool { border-radius: ${radii.small}px; padding: 6px 8px; color: ${colors.card}; ${text(type.caption, 500)} }
.wembrix .tool:hover { background-color: alpha(${colors.card}, 0.14); }
.wembrix .tool.coached { box-shadow: inset 0 0 0 1.5px ${colors.accent}; }
.wembrix .spinner { color: ${colors.accent}; -gtk-icon-source: -gtk-icontheme('process-working-symbolic'); }
.wembrix .dark .light { color: ${colors.paper}; }

.wembrix .badge { border-radius: 10px; ${atLeast(34)} background-color: ${colors.accentSoft}; }
.wembrix .badge.pro { background-color: ${colors.proSoft}; }
.wembrix .badge.basic { background-color: ${colors.basicSoft}; }
.wembrix .badge.danger { background-color: ${colors.dangerSoft}; }

.wembrix .note { background-color: ${colors.paper}; border-radius: ${radii.small}px; padding: 6px 10px; ${text(type.caption, 500)} }
.wembrix .excerpt { background-color: ${colors.paper}; border-radius: ${radii.control}px; }
.wembrix .excerpt label { padding: 10px 12px; ${text([13, 19])} color: ${colors.ink}; }

.wembrix .chip { border-radius: 999px; padding: 5px 11px; background-color: ${colors.paper}; ${text(type.caption, 500)} }
.wembrix .chip:hover { background-color: ${colors.line}; }
.wembrix .chip.chosen { background-color: ${colors.accentSoft}; color: ${colors.inkStrong}; }
.wembrix .score { border-radius: ${radii.small}px; ${atLeast(27, 32)} background-color: ${colors.paper}; ${text([13, 18], 600)} }
.wembrix .score:hover { background-color: ${colors.line}; }
.wembrix .score.chosen { background-color: ${colors.inkStrong}; color: ${colors.card}; }

.wembrix .item { border-radius: ${radii.control}px; padding: 7px 10px; }
.wembrix .item:hover { background-color: ${colors.paper}; }
.wembrix .item:active, .wembrix .item.active { background-color: ${colors.accentSoft}; }
.wembrix .item:active .caption, .wembrix .item.active .caption { color: ${colors.ink}; }
.wembrix .item .name { ${text([13, 18], 500)} color: ${colors.inkStrong}; }
.wembrix .rule { background-color: ${colors.line}; min-height: 1px; margin: 5px 10px; }

.wembrix textview, .wembrix textview text { background-color: transparent; caret-color: ${colors.accentStrong}; ${text([13, 18])} }
.wembrix textview text selection { background-color: ${colors.accentSoft}; }
.wembrix .field { background-color: ${colors.paper}; border-radius: ${radii.control}px; border: 1px solid ${colors.line}; padding: 8px 10px; }
.wembrix .field.writing { border-color: ${colors.accent}; background-color: ${colors.card}; }

.wembrix .placeholder { color: ${colors.inkSoft}; ${text([13, 18])} }
.wembrix .excerpt.working label { color: ${colors.inkFaint}; }

.wembrix scrollbar { background-color: transparent; }
.wembrix scrollbar slider { min-width: 4px; min-height: 24px; border-radius: 2px; margin: 3px; background-color: ${colors.lineStrong}; }
`

/**
 * Hands the finished style sheet to GTK. The string is put together once, when the module loads,
 * and stays right when the desktop's text size changes, because GTK itself turns the points into
 * pixels. GTK needs an open display by then, since there is no default screen without one. Call it
 * once: each call adds one more provider to the screen.
 */
export function applyTheme(): void {
  // No reference to the provider is kept here, so the styles stay for the life of the process and
  // this module has no way to take them off again.
  const provider = new Gtk.CssProvider()
  // Colours, radii and fonts are pasted into the sheet as plain text, so this is where GTK first
  // parses them. A token that is not valid CSS passes the type checker and shows up here.
  provider.load_from_data(css)
  // GTK compares the priority of providers before it looks at how specific a selector is. The
  // user's own style sheet has the USER priority, 800, so 801 wins over it and over every theme
  // below. With less, a rule from outside could survive the reset. Within this sheet the usual
  // order counts, so the reset has to stay above the plain window rule, which is just as specific.
  const priority = Gtk.STYLE_PROVIDER_PRIORITY_USER + 1
  // Adding it to the screen reaches every widget, also in windows that are made later; a provider
  // added to one style context would not reach the children. Windows without the wembrix class
  // stay as they are, because each selector starts with that class.
  Gtk.StyleContext.add_provider_for_screen(Gdk.Screen.get_default(), provider, priority)
}
