/**
 * Draws a decorative picture of two overlapping cards: a dark one with moving bars and the words
 * as spoken, and a light one with the message they become. It takes no props and keeps no state.
 * The list of heights decides how many bars there are and how tall each stands, in pixels.
 */
const BARS = [6, 14, 24, 12, 20, 30, 16, 26, 10, 18, 28, 14, 22, 8, 16, 6]

/** What the product does, as a picture: loose words go in, a finished message comes out. */
export function SpokenNote() {
  // Hidden from assistive technology, so the sample words aren't read out as content. A negative
  // delay starts an animation partway through: the bar at index 3 gets -690ms, which keeps
  // neighbours out of step.
  return (
    <div aria-hidden className="relative w-full max-w-[400px] @max-4xl:hidden">
      <div className="ml-10 rounded-panel bg-ink-strong px-5 pt-4 pb-8 text-paper shadow-xl shadow-ink-strong/20">
        <div className="flex h-8 items-center gap-[3px]">
          {BARS.map((height, index) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change places
              key={index}
              className="w-[3px] animate-voice rounded-pill bg-accent"
              style={{ height, animationDelay: `${-index * 230}ms` }}
            />
          ))}
        </div>
        <p className="mt-3 text-paper/75">
          “um so tell sara we’re good to go and, uh, thursday works for the demo”
        </p>
      </div>
      <div className="relative mt-[-14px] mr-10 rounded-panel border border-line bg-card p-6 shadow-lg shadow-ink/5">
        <div className="flex items-center gap-3 border-b border-line pb-4">
          <span className="grid size-9 place-items-center rounded-full bg-pro-soft font-semibold">S</span>
          <span className="font-medium text-ink-strong">Sara</span>
        </div>
        <p className="pt-4 text-lead text-ink-strong">
          Hi Sara,
          <br />
          We’re good to go. Thursday works for the demo.
          <span className="ml-0.5 inline-block h-5 w-0.5 translate-y-1 bg-accent-strong" />
        </p>
      </div>
    </div>
  )
}
