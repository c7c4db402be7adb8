// Programs where the usual shortcuts do harm: Ctrl+C ends what runs, Ctrl+Z stops it, Ctrl+V is a key like any
// other, and a line break runs the line.

const TERMINALS = new Set([
  'alacritty',
  'com.mitchellh.ghostty',
  'com.raggesilver.blackbox',
  'contour',
  'cool-retro-term',
  'eterm',
  'foot',
  'guake',
  'hyper',
  'io.elementary.terminal',
  'kgx',
  'kitty',
  'konsole',
  'org.gnome.console',
  'org.gnome.ptyxis',
  'org.gnome.terminal',
  'org.kde.konsole',
  'org.wezfurlong.wezterm',
  'rio',
  'st',
  'st-256color',
  'tabby',
  'termite',
  'tilda',
  'tilix',
  'urxvt',
  'warp',
  'wave',
  'xterm',
  'yakuake',
])

/** Editors that keep the terminal's keys in a window of their own. */
const MODAL_EDITORS = new Set(['emacs', 'gvim', 'neovide', 'vim'])

/** Where a pasted text leaves what is selected standing. */
export const pastesBesideSelection = (appId: string): boolean => appId.toLowerCase() === 'emacs'

/**
 * Browsers, and what is made of one, show their text only when they are asked to at their start. Told to copy without a
 * selection, these do nothing; others would copy a line, mark a cell or end what runs.
 */
const COPIES_ONLY_SELECTIONS =
  /^(.*\.)?(brave|(google-)?chrome|chromium|discord|falkon|firefox|librewolf|(microsoft-)?edge|opera|signal|slack|vivaldi|zen)\b/

export const copiesOnlySelections = (appId: string): boolean =>
  COPIES_ONLY_SELECTIONS.test(appId.toLowerCase())

export const pastesByButton = (appId: string): boolean => appId.toLowerCase() === 'gvim'

/** Where a letter that is typed need not become text. */
export const typesCommands = (appId: string): boolean => /^(gvim|neovide)$/i.test(appId)

export function isTerminal(appId: string): boolean {
  const id = appId.toLowerCase()
  return TERMINALS.has(id) || /term(inal|inator|inology)?(-server|-emulator)?$/.test(id)
}

export function hasTerminalKeys(appId: string): boolean {
  return isTerminal(appId) || MODAL_EDITORS.has(appId.toLowerCase())
}

/**
 * A text that can be pasted at a prompt and do nothing by itself. Whether the program there takes a pasted line
 * break as text can't be seen from outside, so there is none; control characters could end the paste early and
 * pass for keys.
 */
export function harmlessInTerminal(text: string): string {
  return text
    .replace(/\s*[\r\n\u0085\u2028\u2029]+\s*/g, ' ')
    .replace(/\t/g, ' ')
    .replace(/\p{Cc}/gu, '')
}
