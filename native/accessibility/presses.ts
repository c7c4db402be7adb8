// What a key does to the place where the next text goes. The key that the user talks with is never asked about.

export interface Press {
  /** As people write a shortcut down, with the window system's names: "Ctrl+v", "Shift+Left", "a". */
  chord: string
  /** What it writes, if anything. */
  character: string
}

/** Copying, and what the desktop takes for itself: people look something up in another window, and come back. */
const CHANGES_NOTHING =
  /^(Ctrl\+(c|Insert)|Super\+.*|Alt\+(Shift\+)?(ISO_Left_)?Tab|Ctrl\+Alt\+(Left|Right|Up|Down))$/
/** People write on with them where they are. */
const WRITES_ON =
  /^((Ctrl\+)?(BackSpace|Delete|Left|Right|Up|Down|Home|End)|Page_(Up|Down)|Shift\+(Return|Enter|Insert)|Ctrl\+(Shift\+)?[vz])$/
/** Enter sends a message, and what is marked would be replaced. */
const LEAVES =
  /^(Ctrl|Alt)\+|^(Shift\+)?(Tab|ISO_Left_Tab|Return|Enter|Escape|F\d+|Left|Right|Up|Down|Home|End|Page_(Up|Down))$/

/** Whether the next text may go elsewhere after it: "leaves" when that may be another field. */
export function effectOf({ chord, character }: Press): 'none' | 'stays' | 'leaves' {
  if (CHANGES_NOTHING.test(chord)) return 'none'
  if (WRITES_ON.test(chord)) return 'stays'
  if (LEAVES.test(chord)) return 'leaves'
  return character ? 'stays' : 'none'
}
