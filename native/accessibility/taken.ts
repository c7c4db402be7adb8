// Whether a text that was to be pasted has reached a field, by what is asked of the clipboard after the key.
//
// Most programs read the text only for the field that gets it. Chromium, and what is made of it, reads it once by itself,
// a few milliseconds after the key and whether or not a field has the cursor: right after its first or second look at the
// formats. Any later reading is that of a field, or of the page's own script. In two cases the first one is that of a field:
// - The keyboard's layout has no Latin letters. It doesn't read by itself then, and a page looks many times before it reads.
// - The field is the browser's own: after that reading there is at most one more look.
//
// A page looks at the formats when its turn comes to deal with the key. Until then it may be busy.

/** One letter for each request: "f" for the formats, "t" for the text. */
export type Asked = string

/** Nothing is said for good as long as more requests may follow. */
export type Fate = 'taken' | 'taken unless more is asked' | 'nowhere so far' | 'busy'

export function fateInChromium(asked: Asked): Fate {
  if (/t.*t|^f{6,}t/.test(asked)) return 'taken'
  if (/^fff+tf?$/.test(asked)) return 'taken unless more is asked'
  const looks = asked.replace('t', '').length
  return looks >= (asked.includes('t') ? 5 : 3) ? 'nowhere so far' : 'busy'
}
