/** A key combination in the window system's words: modifier mask and key symbol name. */
export interface Accelerator {
  modifiers: number
  key: string
}

const SHIFT = 1
const CONTROL = 4
const ALT = 8
const SUPER = 64

const modifierMasks: Record<string, number> = {
  shift: SHIFT,
  control: CONTROL,
  ctrl: CONTROL,
  commandorcontrol: CONTROL,
  cmdorctrl: CONTROL,
  alt: ALT,
  option: ALT,
  super: SUPER,
  meta: SUPER,
  command: SUPER,
  cmd: SUPER,
}

const keyNames: Record<string, string> = {
  plus: 'plus',
  space: 'space',
  tab: 'Tab',
  backspace: 'BackSpace',
  delete: 'Delete',
  insert: 'Insert',
  return: 'Return',
  enter: 'Return',
  up: 'Up',
  down: 'Down',
  left: 'Left',
  right: 'Right',
  home: 'Home',
  end: 'End',
  pageup: 'Page_Up',
  pagedown: 'Page_Down',
  escape: 'Escape',
  esc: 'Escape',
  printscreen: 'Print',
  capslock: 'Caps_Lock',
  numlock: 'Num_Lock',
  scrolllock: 'Scroll_Lock',
  volumeup: 'XF86AudioRaiseVolume',
  volumedown: 'XF86AudioLowerVolume',
  volumemute: 'XF86AudioMute',
  medianexttrack: 'XF86AudioNext',
  mediaprevioustrack: 'XF86AudioPrev',
  mediastop: 'XF86AudioStop',
  mediaplaypause: 'XF86AudioPlay',
  '-': 'minus',
  '=': 'equal',
  ',': 'comma',
  '.': 'period',
  '/': 'slash',
  ';': 'semicolon',
  "'": 'apostrophe',
  '`': 'grave',
  '[': 'bracketleft',
  ']': 'bracketright',
  '\\': 'backslash',
}

function keyName(word: string): string | null {
  if (/^[a-z0-9]$/.test(word)) return word
  if (/^f([1-9]|1\d|2[0-4])$/.test(word)) return word.toUpperCase()
  const digit = /^num([0-9])$/.exec(word)
  if (digit) return `KP_${digit[1]}`
  return keyNames[word] ?? null
}

/** Reads "CommandOrControl+Shift+Space"; null for what is no combination. */
export function parseAccelerator(text: string): Accelerator | null {
  const words = text.toLowerCase().split('+')
  const key = keyName(words.pop() ?? '')
  if (!key) return null
  let modifiers = 0
  for (const word of words) {
    const mask = modifierMasks[word]
    if (!mask) return null
    modifiers |= mask
  }
  return { modifiers, key }
}
