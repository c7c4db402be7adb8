// The history page: what it costs must not grow with the number of takes behind it.

import { type Application, startApplication } from '../e2e/application'
import { startVirtualDesktop, until } from '../e2e/desktop'
import { signIn } from '../e2e/person'
import { dictatedTake } from './dictated-take'
import { median } from './quantile'
import type { BenchRow } from './row'

/**
 * Must stay above SCROLLED, or the scroll over the smaller history would never reach its end.
 */
const SHORT = 2200
export const LONG = 20_000
/**
 * Scrolling stops once this many entries are in the page at the same time.
 */
const SCROLLED = 2000
const OPENINGS = 9
const PORTION = 1000
/**
 * At one take every 20 minutes, 2,200 takes reach back about 30 days and 20,000 about 278.
 */
const EVERY_MS = 20 * 60_000

/** Takes of the past, each older than the one before. */
export async function fill(application: Application, from: number, to: number): Promise<void> {
  // Read anew in each call. Takes of a later call are still older than those of the call before as
  // long as less than 20 minutes lie between the two.
  const newest = Date.now()
  for (let first = from; first < to; first += PORTION) {
    // The last portion may be smaller: 2,200 takes go in as 1,000, 1,000 and 200.
    const takes = Array.from({ length: Math.min(PORTION, to - first) }, (_, index) => {
      const number = first + index
      // The number runs on across portions and calls, so no uid comes twice and nothing already
      // stored is overwritten.
      return dictatedTake(`take-${number}`, new Date(newest - number * EVERY_MS).toISOString())
    })
    await application.inPage(`conveyor.db.upsertHistoryServerRecords(${JSON.stringify(takes)})`)
  }
}

/**
 * Returns source text to be run in the page; it clicks nothing itself. The name stands between
 * single quotes and so must not contain one.
 */
export const click = (page: string) =>
  `Array.from(document.querySelectorAll('[data-tour-sidebar] button')).find((row) => row.textContent === '${page}').click()`

/** Milliseconds from the click to the frame with the first entries. */
async function open(application: Application): Promise<number> {
  // Leaves the history first and waits until its entries are gone; otherwise the first frame would
  // find the old ones and the time would be close to nothing.
  await application.inPage(click('Insights'))
  await until('another page', () => application.inPage(`!document.querySelector('[data-entry]')`))
  // The clock runs inside the page, so the way there and back is not part of the result.
  return application.inPage(`new Promise((done) => {
    const clicked = performance.now()
    ${click('History')}
    requestAnimationFrame(function look(now) {
      if (document.querySelector('[data-entry]')) done(now - clicked)
      else requestAnimationFrame(look)
    })
  })`)
}

/** Milliseconds that the slowest frame takes while somebody scrolls as fast as the page lets them. */
const scroll = (application: Application): Promise<number> =>
  application.inPage(`new Promise((done) => {
    const entries = document.getElementsByTagName('article')
    const area = entries[0].closest('.overflow-y-auto')
    let last = performance.now(), slowest = 0
    requestAnimationFrame(function frame(now) {
      slowest = Math.max(slowest, now - last)
      last = now
      if (entries.length >= ${SCROLLED}) return done(slowest)
      area.scrollTop += 400
      requestAnimationFrame(frame)
    })
  })`)

async function measure(application: Application) {
  const openings: number[] = []
  // One after the other, since each opening leaves the page and returns to it. The last one ends
  // on the history, where the scroll needs to start.
  for (let count = 0; count < OPENINGS; count++) openings.push(await open(application))
  return { opening: median(openings), slowest: await scroll(application) }
}

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  const application = await startApplication(desktop)
  await signIn(application)
  await fill(application, 0, SHORT)
  const short = await measure(application)
  // Adds to the takes already there, so the second measurement sees 20,000 in all.
  await fill(application, SHORT, LONG)
  const long = await measure(application)
  await desktop.close()

  // The ratio is long over short: 30 ms against 20 ms gives 1.5, just the aim.
  const row = (name: string, figure: keyof typeof long): BenchRow => ({
    name: `${name}, 20,000 takes against 2,200`,
    value: `${Math.round(long[figure])} ms`,
    bare: `${Math.round(short[figure])} ms`,
    ratio: long[figure] / short[figure],
    aim: 1.5,
  })
  return [
    row('from the click to the first entries', 'opening'),
    row('slowest frame in 2,000 takes', 'slowest'),
  ]
}
