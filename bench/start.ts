// How long the application takes from its first line to its first content, and what it holds in memory, beside a
// window of the same web engine that shows one word.

import type { ChildProcess } from 'node:child_process'
import { readFileSync } from 'node:fs'
import type { Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { startApplication } from '../e2e/application'
import { programsOf, startVirtualDesktop, until, type VirtualDesktop } from '../e2e/desktop'
import { savingTake } from '../e2e/page'
import { signIn } from '../e2e/person'
import { click, fill, LONG } from './history'
import { median } from './quantile'
import type { BenchRow } from './row'

const STARTS = Number(process.env.STARTS || 9)
/** Asking a page for anything before it stands would delay it. */
const STARTED_AFTER_MS = 1500
/** By then the picture of the main screen has played, and the web engine has let go of its frames. */
const PICTURE_RESTS_AFTER_MS = 95_000
/** By then the page has loaded what may be wanted next, and rests. */
const PAGE_RESTS_AFTER_MS = 30_000

/** A quarter of an hour of quick dictation. */
const MORE_TAKES = 200

/** When the page drew its first content, in epoch milliseconds. */
const FIRST_CONTENT = `new Promise((done) => new PerformanceObserver((paints) => {
  const paint = paints.getEntriesByName('first-contentful-paint')[0]
  if (paint) done(performance.timeOrigin + paint.startTime)
}).observe({ type: 'paint', buffered: true }))`

const BARE_WINDOW = `
  imports.gi.versions.Gtk = '3.0'
  imports.gi.versions.WebKit2 = '4.1'
  const { Gtk, WebKit2 } = imports.gi
  Gtk.init(null)
  const window = new Gtk.Window({ default_width: 1200, default_height: 820 })
  const view = new WebKit2.WebView()
  window.add(view)
  window.show_all()
  view.connect('load-changed', (_, event) => {
    if (event !== WebKit2.LoadEvent.FINISHED) return
    const script = ${JSON.stringify(`return ${FIRST_CONTENT}`)}
    view.call_async_javascript_function(script, -1, null, null, null, null, (_, result) =>
      print(view.call_async_javascript_function_finish(result).to_double()))
  })
  view.load_html('<p>ready</p>', null)
  Gtk.main()`

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop({ size: '1400x1000' })
  let startedAt = Date.now()
  const application = await startApplication(desktop)
  async function firstContent(): Promise<number> {
    await sleep(STARTED_AFTER_MS)
    await until('the page', () => application.inPage('Boolean(window.conveyor)'))
    return (await application.inPage<number>(FIRST_CONTENT)) - startedAt
  }
  try {
    await firstContent()
    const starts: number[] = []
    const bareStarts: number[] = []
    let bareMemory = 0
    for (let at = 0; at < STARTS; at++) {
      await application.stop()
      const bare = await startBareWindow(desktop)
      bareStarts.push(bare.tookMs)
      bareMemory = sum(memoryOf(bare.window))
      bare.window.kill()
      startedAt = Date.now()
      application.restart()
      starts.push(await firstContent())
    }

    await signIn(application)
    await sleep(PICTURE_RESTS_AFTER_MS)
    const atHome = memoryOf(application.core)
    await fill(application, 0, LONG)
    await application.stop()
    application.restart()
    await until('the sidebar', () =>
      application.inPage(`Boolean(document.querySelector('[data-tour-sidebar]'))`),
    )
    await application.inPage(click('History'))
    await sleep(PAGE_RESTS_AFTER_MS)
    const inHistory = memoryOf(application.core)
    await application.inPage(`(async () => {
      for (let count = 0; count < ${MORE_TAKES}; count++) {
        await ${savingTake("'more-' + count", 'hello')}
        await conveyor.app.broadcastHistoryChanged()
        // Long enough for what moves in the list to come to rest.
        await new Promise((later) => setTimeout(later, 300))
      }
    })()`)
    const afterMore = memoryOf(application.core)
    await application.inPage('void conveyor.window.windowClose()')
    await until(
      'the end of the web engine',
      async () => !memoryOf(application.core).WebKitNetworkProcess,
      60_000,
    )
    await settle()
    const closed = memoryOf(application.core)
    return [
      {
        name: 'start to first content, against an empty web view',
        value: `${median(starts).toFixed(0)} ms`,
        bare: `${median(bareStarts).toFixed(0)} ms`,
        ratio: median(starts) / median(bareStarts),
        aim: 1.25,
      },
      {
        name: 'memory with the window open on 20,000 takes, against an empty web view',
        value: describe(inHistory),
        bare: megabytes(bareMemory),
        ratio: sum(inHistory) / bareMemory,
        aim: 1.7,
      },
      {
        name: 'the same on the home page, with its moving picture',
        value: describe(atHome),
        bare: megabytes(bareMemory),
        ratio: sum(atHome) / bareMemory,
      },
      {
        name: `memory that ${MORE_TAKES} more takes add while the history is open`,
        value: megabytes(sum(afterMore) - sum(inHistory)),
      },
      { name: 'memory with the window closed', value: describe(closed), aim: 120 },
    ]
  } finally {
    await desktop.close()
  }
}

async function startBareWindow(desktop: VirtualDesktop): Promise<{ window: ChildProcess; tookMs: number }> {
  const startedAt = Date.now()
  const window = desktop.start('gjs', ['-c', BARE_WINDOW])
  const drawnAt = await new Promise<number>((done) =>
    (window.stdout as Readable).once('data', (line) => done(Number(line))),
  )
  return { window, tookMs: drawnAt - startedAt }
}

/**
 * The bytes that a program and each that it started hold. What they only read from files is counted once, and as if
 * nobody else had it open: the share of a library would tell how many other programs happen to run.
 */
function memoryOf(started: ChildProcess): Record<string, number> {
  const memory: Record<string, number> = {}
  const files: Record<string, number> = {}
  for (const { pid, command } of programsOf(started)) {
    const [program = '', ...args] = command.split(/\s+/)
    const name = (/([^/]+?)(\/index)?\.m?js$/.exec(args.join(' '))?.[1] ?? args.at(-1) ?? program).trim()
    const key = program.includes('WebKit') ? program.split('/').at(-1)! : name.split('/').at(-1)!
    const { own, read } = mappedMemory(pid)
    memory[key] = (memory[key] ?? 0) + own
    for (const [file, bytes] of Object.entries(read)) files[file] = Math.max(files[file] ?? 0, bytes)
  }
  return { ...memory, files: sum(files) }
}

/** What a process has written, and what it has only read, by file. */
function mappedMemory(pid: number): { own: number; read: Record<string, number> } {
  let own = 0
  const read: Record<string, number> = {}
  for (const mapping of readMappings(pid)) {
    const kilobytes = (name: string) => Number(new RegExp(`^${name}: +(\\d+)`, 'm').exec(mapping)?.[1] ?? 0)
    const [, inode, file = ''] = /^\S+ \S+ \S+ \S+ (\d+) *(.*)/.exec(mapping) ?? []
    const written = kilobytes(inode === '0' ? 'Pss' : 'Anonymous')
    own += written * 1024
    if (inode !== '0') read[file] = (read[file] ?? 0) + (kilobytes('Rss') - written) * 1024
  }
  return { own, read }
}

function readMappings(pid: number): string[] {
  try {
    return readFileSync(`/proc/${pid}/smaps`, 'utf8').split(/^(?=[\da-f]+-)/m)
  } catch {
    // The process has ended in the meantime.
    return []
  }
}

const settle = () => sleep(3000)
const sum = (memory: Record<string, number>) =>
  Object.values(memory).reduce((total, bytes) => total + bytes, 0)
const megabytes = (bytes: number) => `${Math.round(bytes / 2 ** 20)} MB`
const describe = (memory: Record<string, number>) =>
  `${megabytes(sum(memory))} (${Object.entries(memory)
    .map(([name, bytes]) => `${name} ${megabytes(bytes)}`)
    .join(', ')})`
