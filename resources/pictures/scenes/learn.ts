// What speech becomes: a mail, a message, a changed text.

import { along, blinks, pop, voice } from '../movement'
import { box, dot, faded, line, moved, paint, scaled, shape } from '../paint'
import { badge, card, star, tick, widget, written } from '../things'
import { figure, fromRest, type Scene } from './scene'

interface Speech {
  /**
   * Both are seconds from the start of the scene. `from` has to lie before `to`, since the
   * keyframes below are built from them in that order.
   */
  from: number
  to: number
}

/** Tells something with a hand raised, then is glad about what became of it. */
function speaker(time: number, { from, to }: Speech, restsAt: number): string {
  // The hand is up by the time the first word falls and sinks during the 0.4 seconds after the
  // last. `glad` rises in that same stretch, so the head swings from a tilt of 3 to -3 without a
  // stop between.
  const talks = along(time, [from - 0.4, 0], [from, 1], [to, 1], [to + 0.4, 0])
  // `restsAt` must not come before `to + 0.4`, or the keyframes would run backwards. The scene
  // also has to last beyond `restsAt + 0.4`: the mail passes 4.8 and is calm at 5.2 of its 6
  // seconds.
  const glad = along(time, [to, 0], [to + 0.4, 1], [restsAt, 1], [restsAt + 0.4, 0])
  return figure(136, {
    tailSide: -1,
    look: [0.45, -0.1],
    tilt: 3 * talks - 3 * glad,
    mouth: voice(time, from, to),
    eyes: glad > 0.5 ? 'happy' : 'open',
    blinks: blinks(time, from + 1, restsAt + 0.6),
    tail: talks,
    right: fromRest({ at: [108, -118], elbow: [10, 32], turn: 26, shape: 'open' }, talks),
  })
}

/**
 * The widget opens just before the voice and outlasts it a little. For speech from 0.8 to 2.6 it
 * appears from 0.5 to 0.75 and leaves from 3 to 3.25.
 */
const listening = (time: number, { from, to }: Speech) =>
  widget(430, 210, along(time, [from - 0.3, 0], [from - 0.05, 1], [to + 0.4, 1], [to + 0.65, 0]), (ago) =>
    voice(time - ago, from, to),
  )

/**
 * Shared by the mail and the changed text. The mail's header outline is drawn for a width of 170,
 * and its scaling point [345, 115] is the middle of this sheet (260 + 85, 36 + 79), so both must
 * follow when these numbers change.
 */
const SHEET = { x: 260, y: 36, width: 170, height: 158 } as const

/** What is said becomes a mail with a greeting, and flies off. */
export const email: Scene = {
  seconds: 6,
  opens: 3.9,
  stays: 1.5,
  draw(time) {
    const speech = { from: 0.8, to: 2.6 }
    // The next sheet lies ready once the written one is gone.
    const isNext = time > 4.85
    // The old sheet has shrunk to nothing at 4.8 and the next begins to grow at 4.9. The switch at
    // 4.85 falls between them, where the size is 0 and the jump back to the starting place can't
    // be seen.
    const sent = isNext ? 0 : along(time, [4.3, 0], [4.8, 1])
    const size = isNext ? along(time, [4.9, 0], [5.3, 1]) : 1 - sent
    // Lines start 0.45 seconds apart and take 0.5 each, so the last is complete at 2.95. The next
    // sheet gets 0 throughout, because it has to match the empty one at the start of the loop.
    const grow = (index: number) =>
      isNext ? 0 : along(time, [1.1 + index * 0.45, 0], [1.6 + index * 0.45, 1])
    const sheet = card(
      SHEET.x,
      SHEET.y,
      SHEET.width,
      SHEET.height,
      shape('M2.5 18Q2.5 2.5 18 2.5H152Q167.5 2.5 167.5 18V40H2.5Z', paint.basicSoft),
      line('M20 14H42V29H20ZM20 15L31 23L42 15', paint.ink, 3),
      box(54, 18, 62, 8, 4, paint.basic),
      written(20, 58, 58, grow(0), paint.accent),
      written(20, 82, 128, grow(1)),
      written(20, 102, 106, grow(2)),
      written(20, 128, 46, grow(3), paint.accent),
    )
    // The badge stands outside the moving sheet, so it has to be gone at 4.3, the moment the sheet
    // takes off.
    return [
      moved(sent * 50, -sent * 60, scaled([345, 115], size, sheet)),
      badge(
        412,
        182,
        20,
        paint.success,
        pop(time, 3.3) * along(time, [4.1, 1], [4.3, 0]),
        tick(412, 182, 20),
      ),
      listening(time, speech),
      speaker(time, speech, 4.8),
    ].join('')
  },
}

/** Said the way one talks, it stands there the way one writes to colleagues. */
export const chat: Scene = {
  seconds: 6,
  opens: 4.2,
  stays: 2,
  draw(time) {
    const speech = { from: 0.8, to: 2.6 }
    // A factor for both the message and the heart: 1 up to 5.1 and 0 from 5.4, which clears them
    // before the loop.
    const gone = along(time, [5.1, 1], [5.4, 0])
    // Each line begins when the one above is complete. The third ends at 3, ahead of the heart at
    // 3.4.
    const grow = (index: number) => along(time, [1.2 + index * 0.6, 0], [1.8 + index * 0.6, 1])
    return [
      dot(280, 52, 18, paint.pro),
      dot(280, 46, 6.5, paint.ink),
      shape('M267.5 63Q269 54 280 54Q291 54 292.5 63Q280 72 267.5 63Z', paint.ink),
      box(306, 26, 104, 52, 18, paint.basicSoft),
      box(322, 41, 70, 8, 4, paint.basic),
      box(322, 56, 44, 8, 4, paint.basic),
      scaled(
        [428, 186],
        pop(time, 1) * gone,
        shape(
          'M282 92H410Q430 92 430 112V180Q430 186 424 186H282Q262 186 262 166V112Q262 92 282 92Z',
          paint.accent,
        ),
        ...[130, 136, 74].map((width, index) =>
          written(280, 112 + index * 22, width, grow(index), '#FFFFFF'),
        ),
      ),
      scaled(
        [290, 190],
        pop(time, 3.4) * gone,
        box(264, 174, 52, 32, 16, paint.lineStrong),
        box(266.5, 176.5, 47, 27, 13.5, '#FFFFFF'),
        shape(
          'M290 200C276 191 278 181 284.5 181Q288.5 181 290 185Q291.5 181 295.5 181C302 181 304 191 290 200Z',
          paint.danger,
        ),
      ),
      listening(time, speech),
      speaker(time, speech, 5),
    ].join('')
  },
}

const BEFORE = [130, 118, 130, 84]
/**
 * The widths that the lines of BEFORE shrink to, matched by index.
 */
const AFTER = [98, 78, 108, 62]

/** Marks a text, says what should change, and it does. */
export const change: Scene = {
  seconds: 6.6,
  opens: 4.4,
  stays: 2,
  draw(time) {
    const speech = { from: 1.5, to: 2.8 }
    const marked = along(time, [0.4, 0], [1, 1])
    // Drives the bullets, the indent and the widths together: the first line moves 20 units to the
    // right and shrinks from 130 to 98. Everything is back at 6.1, so the loop starts with the old
    // text.
    const listed = along(time, [3.1, 0], [3.6, 1], [5.7, 1], [6.1, 0])
    const flash = along(time, [2.9, 0], [3.2, 1], [3.6, 1], [4, 0])
    return [
      card(
        SHEET.x,
        SHEET.y,
        SHEET.width,
        SHEET.height,
        ...BEFORE.map((width, index) => {
          const y = 38 + index * 28
          // Left out while it would be a mere sliver, and again after 3.4, when the fade that ends
          // at 3.3 has already hidden it.
          const mark =
            marked < 0.03 || time > 3.4 ? '' : box(14, y - 12, (width + 12) * marked, 24, 6, paint.accentSoft)
          return [
            faded(along(time, [3, 1], [3.3, 0]), mark),
            scaled([26, y], listed, dot(26, y, 5.5, paint.accent)),
            box(20 + listed * 20, y - 4, width + (AFTER[index]! - width) * listed, 8, 4, paint.basic),
          ].join('')
        }),
      ),
      scaled([414, 46], flash, star(414, 46, 20)),
      scaled([386, 22], flash, star(386, 22, 10, paint.accent)),
      listening(time, speech),
      speaker(time, speech, 5.4),
    ].join('')
  },
}
