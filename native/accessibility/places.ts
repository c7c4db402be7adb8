// Whether words may still go where the cursor is. They belong where it stood when the key was released: whoever has
// gone on to a chat by then must not find them there. And whoever has stayed must get them without doing anything.
//
// So a change counts only when it can be the user's doing. Another window always counts, whoever brought it forward.
// Inside one window, pages build their fields anew, rewrite their address and count messages in their title: nothing of
// that counts while the hands are still. Once a key was pressed or the mouse moved, the field decides. Where the program
// shows none, or that one is gone, it is the same place as long as everything around it reads as before.

/** What a program tells of the place where its next text goes. */
export interface Surroundings {
  title: string
  /** The address of the page that a browser shows; null when it tells none. */
  address: string | null
  /** The name of the field with the cursor; null when the program shows none. */
  fieldName: string | null
}

export interface Now {
  window: number
  /** By a key or the mouse, since the place was noted. */
  isTouched: boolean
  /** Takes a few milliseconds, and is mostly not asked for. */
  look(): Surroundings & {
    /** What has become of the field that had the cursor; "gone" also when the program showed none. */
    field: 'has the cursor' | 'left' | 'gone'
  }
}

export function hasMovedOn(before: Surroundings & { window: number }, now: Now): boolean {
  if (now.window !== before.window) return true
  if (!now.isTouched) return false
  const { field, title, address, fieldName } = now.look()
  if (field === 'left') return true
  // A page may use one field for all its conversations. What follows the path changes while somebody writes.
  if (field === 'has the cursor') return pathOf(address) !== pathOf(before.address)
  if (address && before.address ? address !== before.address : lettersOf(title) !== lettersOf(before.title))
    return true
  return fieldName !== null && before.fieldName !== null && fieldName !== before.fieldName
}

const pathOf = (address: string | null): string | undefined => address?.split(/[?#]/)[0]

/** Programs mark in a title that a text isn't saved, or that something is new: "*Letter", "(2) Inbox". */
const lettersOf = (title: string): string => title.replace(/\(\d+\)|[^\p{L}\p{N}]/gu, '')
