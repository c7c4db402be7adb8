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
