// Stands in for the video service: a page that plays a short film and answers the messages of whoever embeds it.

import { colors, motion, type } from '../../shared/design/tokens'
import { escapeHtml } from '../../shared/text/html'

interface Film {
  title: string
  app: string
  /** What stands in the document at first. */
  before?: string
  said: string
  after: string
}

/** The films by their ids, which have the form of the video service's. */
const films: Record<string, Film> = {
  dictation01: {
    title: 'Speak anywhere, and it is written',
    app: 'Mail',
    said: 'hi sam um thanks for the draft can you uh send me the numbers before friday',
    after: 'Hi Sam,\n\nThank you for the draft. Can you send me the numbers before Friday?',
  },
  'a-new-style': {
    title: 'Choose how it should sound',
    app: 'Chat',
    before: 'hey can u send me the file asap',
    said: 'Style: Professional',
    after: 'Could you please send me the file as soon as possible?',
  },
  on_command1: {
    title: 'Say what you want changed',
    app: 'Notes',
    before: 'We need milk, a birthday card for Lena and somebody to look at the heating.',
    said: 'make this a list',
    after: '•  Milk\n•  A birthday card for Lena\n•  Somebody to look at the heating',
  },
}

export const slides = Object.entries(films).map(([youtubeVideoId, { title }], index) => ({
  id: index + 1,
  title,
  youtubeVideoId,
}))

const style = `
* { box-sizing: border-box; margin: 0 }
/* Whoever embeds it may show only the middle of a high frame. */
body { height: 100vh; overflow: hidden; display: grid; align-items: center; background: ${colors.accentSoft} }
#picture { position: relative; height: 56.25vw; display: grid; place-items: center;
  color: ${colors.inkStrong}; font: 2.4rem/1.45 ${type.family}; user-select: none }
main { width: 46rem; height: 21.5rem; margin-top: -7.5rem; background: ${colors.card}; border-radius: 1.6rem;
  box-shadow: 0 2rem 5rem -2rem ${colors.ink}66 }
header { padding: 1.2rem 2rem; border-bottom: 1px solid ${colors.line}; color: ${colors.inkSoft}; font-size: 1.5rem }
p { padding: 1.8rem 2rem; white-space: pre-wrap }
.selected { background: ${colors.accentSoft} }
#voice { position: absolute; inset: auto 0 6.2rem; width: fit-content; max-width: 54rem; margin: auto;
  display: flex; align-items: center; gap: 1.4rem; padding: 1rem 2rem; border-radius: 9rem; background: ${colors.inkStrong}; color: ${colors.paper}; font-size: 1.7rem;
  transition: opacity ${motion.normal}ms, translate ${motion.normal}ms }
#voice[hidden] { opacity: 0; translate: 0 1rem }
#bars { display: flex; gap: .35rem; align-items: center; height: 2.4rem }
#bars i { width: .4rem; border-radius: 1rem; background: ${colors.pro} }
`

/** Everything that is seen follows from the time alone, so that any moment can be jumped to. */
const script = `
const $ = (id) => document.getElementById(id)
// WebKit enlarges a text size in vw once more where the embedding page is enlarged.
const fit = () => { document.documentElement.style.fontSize = innerWidth * 0.016 + 'px' }
fit()
addEventListener('resize', fit)
const DURATION = 10, SPEAK = 1, DONE = 5, WRITTEN = 7
const words = film.said.split(' ')
const part = (from, to) => Math.max(0, Math.min(1, (time - from) / (to - from)))
const player = { state: 5, muted: false, volume: 100 }
let time = 0
function draw() {
  $('voice').hidden = time < SPEAK - .4 || time > DONE + .5
  $('said').textContent = words.slice(0, Math.ceil(words.length * part(SPEAK, DONE - .5))).join(' ')
  $('text').className = film.before && time > .4 && time < DONE + .5 ? 'selected' : ''
  $('text').textContent = time < DONE + .5 ? film.before || '' : film.after.slice(0, film.after.length * part(DONE + .5, WRITTEN))
  ;[...$('bars').children].forEach((bar, index) => { bar.style.height = 20 + 80 * Math.abs(Math.sin(time * (3 + index) + index)) + '%' })
}
const tell = (info) => parent.postMessage(JSON.stringify({ event: 'infoDelivery', info }), '*')
const tellTime = () => tell({ duration: DURATION, videoLoadedFraction: 1,
  progressState: { current: time, duration: DURATION, loaded: DURATION, seekableStart: 0, seekableEnd: DURATION } })
const setState = (state) => { player.state = state; tell({ playerState: state }) }
const tellVolume = () => tell({ muted: player.muted, volume: player.volume })
const commands = {
  playVideo() { if (time >= DURATION) time = 0; setState(1) },
  pauseVideo() { setState(2) },
  mute() { player.muted = true; tellVolume() },
  unMute() { player.muted = false; tellVolume() },
  setVolume(volume) { player.volume = volume; tellVolume() },
  seekTo(to) { time = Math.max(0, Math.min(DURATION, to)); draw(); tellTime() },
}
addEventListener('message', ({ source, data }) => {
  if (source !== parent || typeof data !== 'string') return
  const { event, func, args = [] } = JSON.parse(data)
  if (event === 'listening') { tellTime(); tellVolume(); setState(5) }
  if (event === 'command' && Object.hasOwn(commands, func)) commands[func](...args)
})
let last = performance.now(), told = 0
requestAnimationFrame(function tick(now) {
  if (player.state === 1) {
    time = Math.min(DURATION, time + (now - last) / 1000)
    draw()
    if (now - told > 200) { tellTime(); told = now }
    if (time >= DURATION) { tellTime(); setState(0) }
  }
  last = now
  requestAnimationFrame(tick)
})
draw()
`

export function filmPage(id: string): string | null {
  const film = Object.hasOwn(films, id) ? films[id]! : null
  if (!film) return null
  const data = JSON.stringify(film).replaceAll('<', '\\u003c')
  return `<!doctype html><html lang="en"><meta charset="utf-8"><title>${escapeHtml(film.title)}</title>
<style>${style}</style><div id="picture"><main><header>${escapeHtml(film.app)}</header><p><span id="text"></span></p></main>
<div id="voice" hidden><span id="bars">${'<i></i>'.repeat(5)}</span><span id="said"></span></div></div>
<script>const film = ${data}
${script}</script></html>`
}
