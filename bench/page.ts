// The window's page: what has to be loaded, how soon the main screen stands, and whether it stays fluent.

import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { gzipSync } from 'node:zlib'
import { build } from 'esbuild'
import { type Application, startApplication } from '../e2e/application'
import { startVirtualDesktop, until } from '../e2e/desktop'
import { signIn } from '../e2e/person'
import { median } from './quantile'
import type { BenchRow } from './row'

const root = join(import.meta.dirname, '..')
const LOADS = 9

const kilobytes = (bytes: number) => `${Math.round(bytes / 1024)} kB`

interface Size {
  disk: number
  compressed: number
}
const sizeOf = (files: (string | Uint8Array)[]): Size => ({
  disk: files.reduce((sum, file) => sum + Buffer.byteLength(file), 0),
  compressed: files.reduce((sum, file) => sum + gzipSync(file, { level: 9 }).length, 0),
})

/** What a page with nothing on it weighs that is drawn by the same library. */
async function bareSize(): Promise<Size> {
  const { outputFiles } = await build({
    stdin: {
      contents: `import { createRoot } from 'react-dom/client'\ncreateRoot(document.body).render('')`,
      resolveDir: root,
    },
    bundle: true,
    minify: true,
    write: false,
    format: 'esm',
    define: { 'process.env.NODE_ENV': '"production"' },
  })
  return sizeOf(outputFiles.map(({ contents }) => contents))
}

async function sizes(): Promise<BenchRow[]> {
  const page = join(root, 'out/app')
  const markup = readFileSync(join(page, 'index.html'), 'utf8')
  const files = readdirSync(join(page, 'assets')).filter((name) => /\.(js|css)$/.test(name))
  const read = (name: string) => readFileSync(join(page, 'assets', name), 'utf8')
  // The markup's own small script asks for the root at once, and that for the home page.
  const isFirst = (name: string) => markup.includes(name) || /^(root|dashboard-page)-/.test(name)
  const needed = new Set(files.filter(isFirst))
  // The loop also goes through the names that it adds.
  for (const name of needed) {
    for (const [, imported] of read(name).matchAll(/(?:from|import)"\.\/([^"]+)"/g)) needed.add(imported!)
  }
  const own = sizeOf([...needed].map(read))
  const bare = await bareSize()
  const later = sizeOf(files.filter((name) => !needed.has(name)).map(read))
  const row = (name: string, kind: keyof Size): BenchRow => ({
    name,
    value: kilobytes(own[kind]),
    bare: kilobytes(bare[kind]),
    ratio: own[kind] / bare[kind],
  })
  return [
    row('scripts and styles of the first screen, against an empty React page', 'disk'),
    row('the same, compressed', 'compressed'),
    { name: 'loaded only when needed', value: kilobytes(later.disk) },
  ]
}

/** Milliseconds from the start of a load to the main screen, and to what no page could do without. */
async function load(application: Application): Promise<{ screen: number; bare: number }> {
  await application.inPage(`void setTimeout(() => { globalThis.isLeaving = true; location.reload() })`)
  await until('the main screen', () =>
    application.inPage(`!globalThis.isLeaving && performance.getEntriesByName('screen main').length > 0`),
  )
  // The page is busy for a moment longer.
  await sleep(300)
  return application.inPage(`(async () => {
    const asked = performance.now()
    await getUser()
    const answered = performance.now()
    const [{ domInteractive }] = performance.getEntriesByType('navigation')
    const [{ startTime }] = performance.getEntriesByName('screen main')
    return { screen: startTime, bare: domInteractive + answered - asked }
  })()`)
}

/** Frames that came late within three seconds in which something is done every 300 ms. */
const droppedFrames = (application: Application, act: string): Promise<number> =>
  application.inPage(`new Promise((done) => {
    const rows = [...document.querySelectorAll('[data-tour-sidebar] nav:first-of-type button')]
    const end = performance.now() + 3000
    let last = performance.now(), next = last, turn = 0, dropped = 0
    requestAnimationFrame(function frame(now) {
      dropped += Math.max(0, Math.round((now - last) / (1000 / 60)) - 1)
      last = now
      if (now > end) return done(dropped)
      if (now > next) {
        turn++
        ${act}
        next = now + 300
      }
      requestAnimationFrame(frame)
    })
  })`)

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  const application = await startApplication(desktop)
  await signIn(application)
  const loads: Awaited<ReturnType<typeof load>>[] = []
  for (let count = 0; count < LOADS; count++) loads.push(await load(application))
  const switching = await droppedFrames(application, 'rows[turn % rows.length].click()')
  const writing = await droppedFrames(application, "document.querySelector('h1').textContent = turn")
  await desktop.close()

  const screen = median(loads.map((each) => each.screen))
  const bare = median(loads.map((each) => each.bare))
  return [
    ...(await sizes()),
    {
      name: 'main screen, against the bare document and one question',
      value: `${Math.round(screen)} ms`,
      bare: `${Math.round(bare)} ms`,
      ratio: screen / bare,
    },
    {
      name: 'frames dropped in ten changes of page, against one word',
      value: String(switching),
      bare: String(writing),
    },
  ]
}
