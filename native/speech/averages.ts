// How a voice sounds through a microphone, on average: the recogniser measures what it hears against this. It
// starts with averages that fit nobody, and takes the first seconds of each take to find better ones.

/** Thirteen figures, written the way the library reads and tells them. */
type Averages = number[]

const COUNT = 13
const SETTING = /^-cmninit .*$/m
/** What is known already counts as much as this many seconds of speech. */
const KNOWN_SECONDS = 10
/** The library's averages are of no more than the last seconds. */
const HEARD_SECONDS = 8

/** The settings of a model, with these averages in the place of its own. */
export const withAverages = (settings: string, averages: Averages): string =>
  settings.replace(SETTING, `-cmninit ${averages.map((value) => value.toFixed(2)).join(',')}`)

/** The averages that `withAverages` has put into settings; null when those are damaged or of another model. */
export function averagesIn(settings: string, modelSettings: string): Averages | null {
  const averages = (SETTING.exec(settings)?.[0] ?? '').replace('-cmninit ', '').split(',').map(Number)
  const isWhole = averages.length === COUNT && averages.every(Number.isFinite)
  return isWhole && settings === withAverages(modelSettings, averages) ? averages : null
}

/** The newest averages that the library's log tells of: "Update to < 45.15 -2.07 … >", a figure a line. */
export function averagesInLog(log: string): Averages | null {
  const start = log.lastIndexOf('Update to ')
  if (start < 0) return null
  const lines = log
    .slice(start, log.indexOf('>', start))
    .split('\n')
    .slice(1, 1 + COUNT)
  const averages = lines.map((line) => Number(/\S+$/.exec(line.trimEnd())?.[0]))
  return averages.length === COUNT && averages.every(Number.isFinite) ? averages : null
}

/** A changed microphone is known after a few takes, and one odd take does little harm. */
export function blend(known: Averages | null, heard: Averages, seconds: number): Averages {
  if (!known) return heard
  const weight = Math.min(seconds, HEARD_SECONDS)
  const share = weight / (weight + KNOWN_SECONDS)
  return heard.map((value, at) => value * share + known[at]! * (1 - share))
}
