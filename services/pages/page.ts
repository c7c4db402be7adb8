/*
 * Builds the complete HTML document for a page of the web site, with styles, mark and script
 * inline. The style sheet is put together once from the design tokens when the module loads; page
 * then sets title, text and markup into a fixed frame. A page with a script of its own also gets
 * the shared helpers: send posts JSON and throws on a refusal, act shows such an error in the
 * element "problem", and finish swaps the element "work" for "done". Those ids tie script and
 * markup together.
 */
import { colors, motion, radii, space, type } from '../../shared/design/tokens'
import { escapeHtml } from '../../shared/text/html'

/**
 * Size and line height as the font shorthand wants them: [16, 24] gives "16px/24px".
 */
const px = ([size, line]: readonly [number, number]): string => `${size}px/${line}px`
/**
 * Stands behind a property name in a transition. The easing token must therefore read as the four
 * numbers of cubic-bezier, without the function's name.
 */
const ease = `${motion.fast}ms cubic-bezier(${motion.easing})`

/**
 * Two digits set behind a colour, as in the shadow and the chosen .choice, add transparency, so
 * those tokens must be six-digit hex colours. The radio buttons of .scale are made invisible
 * rather than hidden, which keeps them reachable by keyboard; .choice:focus-within draws their
 * focus. The last rule needs !important: .stack, .choice and .button set a display of their own,
 * which would otherwise show elements that are marked hidden.
 */
const style = `
* { box-sizing: border-box; margin: 0 }
body { min-height: 100vh; display: grid; place-content: center; padding: ${space(6)}px; background: ${colors.paper};
  color: ${colors.ink}; font: ${px(type.body)} ${type.family}; -webkit-font-smoothing: antialiased }
main { width: min(400px, calc(100vw - ${space(12)}px)); padding: ${space(9)}px ${space(8)}px; background: ${colors.card};
  border: 1px solid ${colors.line}; border-radius: ${radii.panel}px; box-shadow: 0 12px 40px -20px ${colors.ink}40 }
.brand { display: flex; align-items: center; gap: ${space(2)}px; margin-bottom: ${space(7)}px; font-weight: 650 }
.brand svg { width: 26px; height: 26px }
h1 { font: 640 ${px(type.title)} ${type.family}; letter-spacing: -.01em; color: ${colors.inkStrong} }
p { margin-top: ${space(2)}px; color: ${colors.inkSoft} }
form, .stack { display: grid; gap: ${space(4)}px; margin-top: ${space(6)}px }
label { display: grid; gap: ${space(1.5)}px; font-weight: 550 }
input, textarea { width: 100%; padding: ${space(2.5)}px ${space(3)}px; border: 1px solid ${colors.lineStrong};
  border-radius: ${radii.control}px; background: ${colors.card}; color: inherit; font: inherit; transition: border-color ${ease} }
textarea { min-height: ${space(24)}px; resize: vertical }
input:focus-visible, textarea:focus-visible, button:focus-visible, a:focus-visible, .choice:focus-within {
  outline: 3px solid ${colors.accentSoft}; outline-offset: 0; border-color: ${colors.accentStrong} }
button, .button { display: block; width: 100%; padding: ${space(2.75)}px ${space(4)}px; border: 0; border-radius: ${radii.control}px;
  background: ${colors.ink}; color: ${colors.card}; font: 600 ${px(type.body)} ${type.family}; text-align: center;
  text-decoration: none; cursor: pointer; transition: background ${ease}, transform ${ease} }
button:hover, .button:hover { background: ${colors.inkStrong} }
button:active { transform: scale(.985) }
button:disabled { background: ${colors.inkFaint}; cursor: default }
.quiet { background: none; color: ${colors.accentStrong}; padding: ${space(1)}px }
.quiet:hover { background: none; text-decoration: underline }
.choice { display: flex; align-items: center; gap: ${space(3)}px; padding: ${space(3)}px ${space(4)}px; cursor: pointer;
  border: 1px solid ${colors.lineStrong}; border-radius: ${radii.control}px }
.choice:has(:checked) { border-color: ${colors.accentStrong}; background: ${colors.accentSoft}55 }
.choice input { width: auto; accent-color: ${colors.accentStrong} }
.choice b { margin-left: auto }
.scale { display: flex; justify-content: space-between; gap: ${space(1)}px; border: 0; padding: 0 }
.scale .choice { flex: 1; justify-content: center; padding: ${space(2)}px 0 }
.scale .choice input { position: absolute; opacity: 0 }
dl { display: grid; grid-template-columns: auto 1fr; gap: ${space(2)}px ${space(5)}px; margin-top: ${space(6)}px }
dt { color: ${colors.inkSoft} }
dd { overflow-wrap: anywhere }
[role=alert]:not(:empty) { padding: ${space(2.5)}px ${space(3)}px; border-radius: ${radii.small}px;
  background: ${colors.dangerSoft}; color: ${colors.danger} }
[role=alert]:empty, [hidden] { display: none !important }
`

/**
 * Decoration beside the name in text, hence kept from screen readers.
 */
const mark = `<svg viewBox="0 0 26 26" aria-hidden="true"><rect width="26" height="26" rx="8" fill="${colors.ink}"/>
<g stroke="${colors.accent}" stroke-width="2.4" stroke-linecap="round"><path d="M6.5 11.5v3M10.8 8v10M15.2 10v6M19.5 11.5v3"/></g></svg>`

/** Helpers that every page's own script may use. */
const script = `
const $ = (id) => document.getElementById(id)
async function send(path, body) {
  const request = { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }
  const reply = await fetch(path, request).catch(() => { throw new Error('Wembrix can not be reached.') })
  const answer = await reply.json().catch(() => ({}))
  if (!reply.ok) {
    const problem = new Error(answer.message || 'That did not work. Please try again.')
    throw Object.assign(problem, { code: answer.code })
  }
  return answer
}
let isBusy = false
/** Does what a button stands for, one thing at a time, and says what went wrong. */
async function act(button, work) {
  if (isBusy) return
  isBusy = true
  const place = document.activeElement
  $('problem').textContent = ''
  button.disabled = true
  try { await work() }
  catch (error) { $('problem').textContent = error.message }
  button.disabled = isBusy = false
  // A button that is disabled loses the keyboard.
  if (document.activeElement === document.body) place.focus()
}
const onClick = (id, work) => $(id).addEventListener('click', () => act($(id), work))
function onSubmit(work) {
  document.querySelector('form').addEventListener('submit', (event) => {
    event.preventDefault()
    act(event.submitter, () => work(Object.fromEntries(new FormData(event.target)), event.submitter))
  })
}
function finish(title, text) { $('work').hidden = true; $('done').hidden = false; $('title').textContent = title; $('text').textContent = text }
`

interface Page {
  title: string
  text?: string
  /**
   * Markup that is set in as it stands, so whoever fills it must escape values first. If the
   * script uses onClick or onSubmit, an element "problem" has to be in here.
   */
  body?: string
  /** What stands in place of the body once the person is done. */
  done?: string
  /**
   * Runs after the helpers in the same script element. It must not declare $, isBusy or onClick
   * again: that is a syntax error, and none of the script would run.
   */
  script?: string
}

/**
 * Title and text are escaped here, so callers pass them plain; escaped twice, they would show
 * entities to the reader. The page's script is renamed to own because script already means the
 * helpers, and without one the document gets no script element.
 */
export const page = ({
  title,
  text = '',
  body = '',
  done = '',
  script: own = '',
}: Page): string => `<!doctype html>
<html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)} · Wembrix</title><style>${style}</style>
<main><div class="brand">${mark}Wembrix</div>
<h1 id="title">${escapeHtml(title)}</h1><p id="text">${escapeHtml(text)}</p>
<div id="work">${body}</div><div id="done" class="stack" hidden>${done}</div></main>
${own && `<script>${script}${own}</script>`}</html>`
