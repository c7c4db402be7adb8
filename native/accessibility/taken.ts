// Whether a text that was to be pasted has reached a field, by what the program has asked of the clipboard since the key.
//
// Most programs read the text only for the field that gets it. Chromium, and what is made of it, reads it once by itself,
// a few milliseconds after the key and whether or not a field has the cursor: right after its first or second look at the
// formats. Any later reading is that of a field, or of the page's own script. Where the first keyboard layout has no Latin
// letters, it doesn't read by itself, and looks nine times before the field's reading.
//
// A page looks at the formats when its turn comes to deal with the key. Until then it may be busy.

/** One letter for each request: "f" for the formats, "t" for the text. */
export type Asked = string

const OWN_READING = /^ff?t/

export function isTaken(asked: Asked, isChromium: boolean): boolean {
  return asked.replace(isChromium ? OWN_READING : '', '').includes('t')
}

/** Of a page in Chromium: whether it has dealt with the key. */
export function isHandled(asked: Asked): boolean {
  const looks = asked.replaceAll('t', '').length
  return looks >= (OWN_READING.test(asked) ? 5 : 3)
}
