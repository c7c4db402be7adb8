/*
 * Takes updates through their whole course in a temporary folder, with real keys, archives and
 * file moves; only the network and the quit are replaced. setUp() signs and packs a release and
 * offers it. The tests then call check(), download(), quitAndInstall() and finish() in the order
 * of a real run, and judge by the events, the number of downloads and the text of the installed
 * app.js.
 */
import { execFileSync } from 'node:child_process'
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { HttpStream } from '../http'
import { isNewer, signedText } from './release'
import { createUpdates } from './updates'

const maker = generateKeyPairSync('ed25519')
const stranger = generateKeyPairSync('ed25519')
/**
 * The JWK holds the raw key as base64url, while readRelease() takes it as plain base64.
 */
const publicKey = Buffer.from(maker.publicKey.export({ format: 'jwk' }).x!, 'base64url').toString('base64')

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'wembrix-'))
  mkdirSync(join(folder, 'new'))
  mkdirSync(join(folder, 'user/resources'), { recursive: true })
  writeFileSync(join(folder, 'user/resources/app.js'), 'old')
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * There is no content-length, so the progress stays at 0 percent.
 */
const answer = (body: string | Buffer): HttpStream =>
  Object.assign(Readable.from([Buffer.from(body)]), { statusCode: 200, headers: {} })

interface Offer {
  version?: string
  by?: typeof maker
  tampered?: boolean
  text?: string
}

/**
 * With pieces of 65,536 bytes, the limit of 1,000,000 in setUp() is passed by the 16th, at
 * 1,048,576.
 */
function* withoutEnd() {
  while (true) yield Buffer.alloc(65_536)
}

/** Runs the last update unless told otherwise. */
function setUp({
  running = join(folder, 'user/resources'),
  ...first
}: Offer & { running?: string | null } = {}) {
  // open() looks in here only when it is called, so a later offer() or send() counts from the next
  // request on.
  let answers: Record<string, () => HttpStream>
  function offer({ version = '2.0.0', by = maker, tampered = false, text = 'new' }: Offer): void {
    writeFileSync(join(folder, 'new/app.js'), text)
    // Where the file "missing" exists, the program prints it and fails; an empty one thus refuses
    // without naming a package. Where it doesn't exist, the program succeeds only with app.js
    // beside it.
    const runsHere = `cd "$(dirname "$0")"\n! cat ${folder}/missing && test -e app.js`
    writeFileSync(join(folder, 'new/runs-here'), `#!/bin/sh\n${runsHere}\n`, { mode: 0o755 })
    execFileSync('tar', ['-czf', join(folder, 'packed'), '-C', join(folder, 'new'), '.'])
    const packed = readFileSync(join(folder, 'packed'))
    const sha512 = createHash('sha512').update(packed).digest('hex')
    // A stranger's signature already fails in check(). A tampered file comes with a genuine
    // announcement, and fails only when download() compares the digest.
    const signed = sign(null, Buffer.from(signedText({ version, sha512 })), by.privateKey)
    const announcement = { version, url: 'release', sha512, signature: signed.toString('base64') }
    answers = {
      'https://maker.example/feed.json': () => answer(JSON.stringify(announcement)),
      'https://maker.example/release': () => answer(tampered ? 'something else' : packed),
    }
  }
  offer(first)
  const quit = vi.fn()
  const open = vi.fn(async (url: string | URL) => answers[String(url)]!())
  // No exchange program lies at the path given below unless a test builds it, so finish() falls
  // back to renaming the folders one after the other.
  const { updates, finish } = createUpdates({
    feedUrl: 'https://maker.example/feed.json',
    publicKey,
    version: '1.9.0',
    running,
    updated: join(folder, 'user/resources'),
    downloadFolder: () => folder,
    exchangeProgram: join(folder, 'exchange'),
    largest: 1_000_000,
    open,
    quit,
  })
  const events: string[] = []
  for (const event of ['checking', 'available', 'notAvailable', 'downloaded', 'error'] as const) {
    updates.on(event, () => events.push(event))
  }
  updates.configure({ autoDownload: false, installOnQuit: false })
  const installedText = () => readFileSync(join(folder, 'user/resources/app.js'), 'utf8')
  /** In the place of the file that was announced. */
  function send(file: Readable): void {
    answers['https://maker.example/release'] = () => Object.assign(file, { statusCode: 200, headers: {} })
  }
  // Requests for the feed don't count, only those for the packed file.
  const downloads = () => open.mock.calls.filter(([url]) => String(url).endsWith('/release')).length
  return { offer, send, updates, finish, quit, events, installedText, downloads }
}

it('keeps a release that is ready, whatever is announced or breaks off after it', async () => {
  const { offer, updates, finish, events, installedText } = setUp()
  updates.configure({ autoDownload: false, installOnQuit: true })
  await updates.check()
  await updates.download()

  // 1.9.5 is newer than the running 1.9.0, but not than 2.0.0, which is ready. check() therefore
  // finds 2.0.0 again, and download() reports it without fetching anything.
  offer({ version: '1.9.5', text: 'older' })
  await updates.check()
  await updates.download()
  expect(events.splice(0)).toEqual([
    'checking',
    'available',
    'downloaded',
    'checking',
    'available',
    'downloaded',
  ])

  // The digest fails before the staging folder is cleared, so 2.0.0 is still there. After the
  // error, download() announces it once more, and finish() installs it.
  offer({ version: '2.1.0', tampered: true })
  await updates.check()
  await expect(updates.download()).rejects.toThrow('not the release')
  expect(events).toEqual(['checking', 'available', 'error', 'downloaded'])
  finish()
  expect(installedText()).toBe('new')
})

it('ends with the present release when the next one can not take its place', async () => {
  const { updates, finish, installedText } = setUp()
  await updates.check()
  await updates.download()
  updates.quitAndInstall()
  // The present release would be moved aside into this folder. Without it that first rename fails,
  // and nothing has moved yet.
  rmSync(join(folder, 'user/.next-release'), { recursive: true })
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  // The restart was asked for, so finish() still returns true: the old release starts again.
  expect([finish(), installedText()]).toEqual([true, 'old'])
})

it('lets two folders change places in one step', () => {
  const program = join(folder, 'exchange')
  execFileSync('cc', [join(import.meta.dirname, 'exchange.c'), '-o', program])
  const [next, last] = [join(folder, 'new'), join(folder, 'user/resources')]
  // setUp() was not called, so "new" is still empty, and app.js shows that the folders have
  // changed places.
  execFileSync(program, [next, last])
  expect([readdirSync(next), readdirSync(last)]).toEqual([['app.js'], []])
})

it('finds, fetches and installs a release of the maker', async () => {
  const { updates, finish, quit, events, installedText } = setUp()
  await updates.check()
  await updates.download()
  expect(events).toEqual(['checking', 'available', 'downloaded'])
  updates.quitAndInstall()
  expect(quit).toHaveBeenCalledOnce()
  // quitAndInstall() only asks for the quit; the files change in finish().
  expect(installedText()).toBe('old')
  expect(finish()).toBe(true)
  expect(installedText()).toBe('new')
  expect(existsSync(join(folder, 'release.tar.gz'))).toBe(false)
})

it('gives the user a release of their own where the installed one belongs to the system', async () => {
  // The running folder differs from the user's, so check() deletes the user's one. finish() then
  // finds its place empty, and a single rename is enough.
  const { updates, finish, installedText } = setUp({ running: join(folder, 'system/resources') })
  await updates.check()
  // It was older than the installed one, or it would run.
  expect(existsSync(join(folder, 'user/resources'))).toBe(false)
  await updates.download()
  updates.quitAndInstall()
  expect([finish(), installedText()]).toEqual([true, 'new'])
})

it('installs on an ordinary quit only when that is switched on', async () => {
  const { updates, finish, installedText } = setUp()
  await updates.check()
  await updates.download()
  expect([finish(), installedText()]).toEqual([false, 'old'])
  // The first finish() left the staged release alone, so the second can still install it. The
  // result stays false, since it tells of a restart and not of an installation.
  updates.configure({ autoDownload: true, installOnQuit: true })
  expect([finish(), installedText()]).toEqual([false, 'new'])
})

it('never takes a release that somebody else signed, or a file that was exchanged', async () => {
  const forged = setUp({ by: stranger })
  await expect(forged.updates.check()).rejects.toThrow('not signed')
  expect(forged.events).toEqual(['checking', 'error'])

  const { updates, finish, quit, events, installedText } = setUp({ tampered: true })
  await updates.check()
  await expect(updates.download()).rejects.toThrow('not the release')
  updates.configure({ autoDownload: true, installOnQuit: true })
  // After the failed download nothing is ready: this returns without a quit or an event, and
  // finish() installs nothing although the switch is on.
  updates.quitAndInstall()
  expect(events).toEqual(['checking', 'available', 'error'])
  expect(quit).not.toHaveBeenCalled()
  expect([finish(), installedText()]).toEqual([false, 'old'])
})

it('breaks off a download without an end, which would fill the disk', async () => {
  const { send, updates } = setUp()
  send(Readable.from(withoutEnd()))
  await updates.check()
  await expect(updates.download()).rejects.toThrow('larger than any release')
  // The part that was already written is removed when the download fails.
  expect(existsSync(join(folder, 'release.tar.gz'))).toBe(false)
})

it('says what a release needs, and downloads it again only once that is there, or for a newer one', async () => {
  // The program's output is trimmed and its spaces become ", ", which gives "gjs, sox" in the
  // message.
  writeFileSync(join(folder, 'missing'), 'gjs sox\n')
  const { offer, updates, finish, events, installedText, downloads } = setUp()
  updates.configure({ autoDownload: false, installOnQuit: true })
  // The first round downloads the release and keeps only its program and the answer. The second
  // asks that program again, hears the same and refuses without a download.
  for (const _ of ['first', 'second']) {
    await updates.check()
    await expect(updates.download()).rejects.toThrow(
      "Wembrix 2.0.0 can't be installed before this computer has gjs, sox.",
    )
  }
  expect(events.splice(0, 3)).toEqual(['checking', 'available', 'error'])
  expect([finish(), installedText(), downloads()]).toEqual([false, 'old', 1])

  offer({ version: '2.1.0' })
  await updates.check()
  await expect(updates.download()).rejects.toThrow('Wembrix 2.1.0')
  expect(downloads()).toBe(2)

  // The kept program still fails, because app.js was not kept with it, but it names nothing any
  // more. That differs from the stored "gjs sox", so the release is fetched again.
  rmSync(join(folder, 'missing'))
  await updates.download()
  expect([finish(), installedText(), downloads()]).toEqual([false, 'new', 3])
})

it('takes a release that was refused without a name as soon as it runs, also where an earlier version refused it', async () => {
  writeFileSync(join(folder, 'missing'), '')
  const { updates, downloads } = setUp()
  await updates.check()
  for (const _ of ['first', 'second'])
    await expect(updates.download()).rejects.toThrow('Wembrix 2.0.0 does not run on this computer.')
  expect(downloads()).toBe(1)

  // That one kept the question alone, which can't be answered without the rest, and no word for the reason.
  const refused = join(folder, 'user/.next-release/2.0.0')
  const [digest] = readFileSync(join(refused, 'refused'), 'utf8').split('\n')
  writeFileSync(join(refused, 'refused'), `${digest}\n`)
  rmSync(join(refused, 'app.js'))
  // The stored answer now ends after the digest, where "unnamed" would be expected. They don't
  // match, so the release is downloaded and refused anew.
  await expect(updates.download()).rejects.toThrow('does not run')
  expect(downloads()).toBe(2)

  // This time the whole release was kept, so its program finds app.js and succeeds. The refusal is
  // void, and a third download follows.
  rmSync(join(folder, 'missing'))
  await updates.download()
  expect(downloads()).toBe(3)
})

it('does not go back to an older release', async () => {
  const { updates, events } = setUp({ version: '1.9.0' })
  await updates.check()
  expect(events).toEqual(['checking', 'notAvailable'])
  // The parts are compared as numbers: 1.10.0 is above 1.9.9, though not as text. An equal version
  // is not newer.
  expect([isNewer('1.10.0', '1.9.9'), isNewer('1.9.9', '1.10.0'), isNewer('2.0.0', '2.0.0')]).toEqual([
    true,
    false,
    false,
  ])
})

it('leaves a checkout alone', async () => {
  const { updates, quit, events } = setUp({ running: null })
  await updates.check()
  // With no running folder the file is fetched and its digest compared, but nothing is unpacked.
  // quitAndInstall() then reports an error and doesn't quit.
  await updates.download()
  updates.quitAndInstall()
  expect(events.at(-1)).toBe('error')
  expect(quit).not.toHaveBeenCalled()
})
