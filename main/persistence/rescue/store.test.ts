import { copyFileSync, readdirSync, readFileSync, renameSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, test, vi } from 'vitest'
import { createKeychain, temporaryFolder } from '../testing'
import { createRescueStore } from './store'

const speech = (loudness = 9000, samples = 16000) =>
  Int16Array.from({ length: samples }, (_, i) => Math.round(Math.sin(i / 9) * loudness))

function setUp(keychain = createKeychain(), folder = temporaryFolder(), spareDirectory?: string) {
  const world = {
    user: 'user_a' as string | null,
    now: Date.parse('2025-01-01T00:00:00.000Z'),
    timers: [] as { run: () => void; ms: number }[],
    onChanged: vi.fn(),
    onInFlightChanged: vi.fn(),
    onUnreadableFiles: vi.fn(),
  }
  const start = () =>
    createRescueStore({
      directory: join(folder, 'rescue-recordings'),
      spareDirectory,
      encryption: keychain,
      clock: { now: () => world.now, setTimeout: (run, ms) => world.timers.push({ run, ms }) },
      getUserUid: () => world.user,
      onChanged: world.onChanged,
      onInFlightChanged: world.onInFlightChanged,
      onUnreadableFiles: world.onUnreadableFiles,
    })
  const path = (name = '') => join(folder, 'rescue-recordings', name)
  const recordings = () => readdirSync(path()).filter((name) => name.endsWith('.rec'))
  return { world, start, path, recordings, keychain }
}

const take = { audio: speech(), reason: 'session_backup' as const, transcriptionUid: ' take-1 ' }

test('a recording survives a restart, and its file shows neither sound nor words', () => {
  const { start, path, recordings } = setUp()
  const kept = start().save({ ...take, transcriptSnapshot: 'rhubarb [INAUDIBLE]  pie' })
  const store = start()
  expect(store.list()).toEqual([kept])
  expect(kept).toMatchObject({
    id: 'take-1',
    sttSource: 'soniox',
    transcriptSnapshot: 'rhubarb pie',
    audioSizeBytes: 32044,
    durationSeconds: 1,
  })
  expect(store.get('take-1')?.audio).toEqual(take.audio)
  const file = readFileSync(path(recordings()[0]))
  for (const word of ['RIFF', 'rhubarb', 'take-1']) expect(file.includes(word)).toBe(false)
})

test('one file that is damaged or has another name hides nothing else', () => {
  const { start, path, recordings, world } = setUp()
  const store = start()
  store.save(take)
  const [original] = recordings()
  store.save({ ...take, transcriptionUid: 'take-2' })
  const second = recordings().find((name) => name !== original)!
  copyFileSync(path(original), path('0'.repeat(32).concat('.rec')))
  truncateSync(path(second), 40)
  writeFileSync(path('half-written.rec.tmp'), 'x')

  const next = start()
  expect(next.list().map(({ id }) => id)).toEqual(['take-1'])
  expect(world.onUnreadableFiles.mock.calls).toEqual([[2]])
  expect(recordings()).toHaveLength(3)
  expect(readdirSync(path())).not.toContain('half-written.rec.tmp')
  next.clear()
  expect(readdirSync(path())).toEqual(['key.bin'])
})

/** In a path of this length the name of a take that is spoken has room, and that of a recording hasn't. */
const HAS_ROOM_FOR_SPEECH = 4056
const HAS_ROOM_FOR_THE_KEY = 4060
function folderWithoutRoom(length = HAS_ROOM_FOR_SPEECH): string {
  const folder = join(temporaryFolder(), 'x'.repeat(4095).replace(/(.{200})./g, '$1/'))
  return folder.slice(0, length - '/rescue-recordings'.length)
}

test('a recording that finds no room on the disk outlives the application in the spare folder', () => {
  const spare = temporaryFolder()
  const { start } = setUp(undefined, folderWithoutRoom(), spare)
  start().save(take)
  const next = start()
  expect(next.get('take-1')?.audio).toEqual(take.audio)
  expect(next.isOnDisk('take-1')).toBe(false)
  next.delete('take-1')
  expect(readdirSync(spare)).toEqual(['key.bin'])
  expect(start().list()).toEqual([])
})

describe('a take whose application dies while it is spoken', () => {
  const piece = 1600
  const sound = speech(9000, 3 * piece)
  const spoken = (world: ReturnType<typeof setUp>) =>
    readdirSync(world.path()).filter((name) => name.endsWith('.part'))

  async function speak({ world, start }: ReturnType<typeof setUp>) {
    const store = start()
    let heard = 0
    const file = store.follow({
      transcriptionUid: 'take-1',
      sttSource: 'local',
      soundFrom: (from) => sound.subarray(from, heard),
    })
    while (heard < sound.length) {
      heard += piece
      world.timers.shift()!.run()
      await vi.waitFor(() => expect(world.timers).toHaveLength(1))
    }
    return { store, file }
  }

  test.each([
    ['whole', 3, (file: Buffer) => file],
    ['cut in its last piece', 2, (file: Buffer) => file.subarray(0, -1)],
    ['cut where a piece begins', 2, (file: Buffer) => file.subarray(0, 10 - 2 * piece)],
    ['longer than what reached the disk', 3, (file: Buffer) => Buffer.concat([file, Buffer.alloc(9999)])],
  ])('is offered up to there when its file is %s', async (_, pieces, cut) => {
    const world = setUp()
    await speak(world)
    const path = world.path(spoken(world)[0])
    writeFileSync(path, cut(readFileSync(path)))
    const expected = { id: 'take-1', sttSource: 'local', reason: 'session_backup' }
    expect(world.start().list()).toMatchObject([expected])
    expect(spoken(world)).toEqual([])
    expect(world.start().get('take-1')?.audio).toEqual(sound.subarray(0, pieces * piece))
  })

  test.each([0, 20, 100])('leaves nothing when only %i bytes of it were written', async (bytes) => {
    const world = setUp()
    await speak(world)
    const path = world.path(spoken(world)[0])
    writeFileSync(path, readFileSync(path).subarray(0, bytes))
    expect(world.start().list()).toEqual([])
    expect(spoken(world)).toEqual([])
    expect(world.world.onUnreadableFiles).not.toHaveBeenCalled()
  })

  test('is offered as it was saved, if it was, also when the clock was put back meanwhile', async () => {
    const world = setUp()
    const { store } = await speak(world)
    world.world.now -= 3_600_000
    store.save(take)
    expect(world.start().get('take-1')?.audio).toEqual(take.audio)
    expect(spoken(world)).toEqual([])
  })

  test('stays on the disk also while that has no room for a recording', async () => {
    const world = setUp(undefined, folderWithoutRoom())
    await speak(world)
    const store = world.start()
    expect(store.get('take-1')?.audio).toEqual(sound)
    expect(store.isOnDisk('take-1')).toBe(false)
    expect(world.start().get('take-1')?.audio).toEqual(sound)
    store.delete('take-1')
    expect(spoken(world)).toEqual([])
  })

  test('is offered from its first word also when the disk has no room for it', async () => {
    const world = setUp(undefined, folderWithoutRoom(HAS_ROOM_FOR_THE_KEY), temporaryFolder())
    await speak(world)
    expect(world.start().get('take-1')?.audio).toEqual(sound)
  })

  test.each<[string, (speaking: Awaited<ReturnType<typeof speak>>) => void]>([
    ['is over', ({ file }) => file.remove()],
    ['goes with the user', ({ store }) => store.clear()],
  ])('leaves nothing once it %s', async (_, end) => {
    const world = setUp()
    end(await speak(world))
    await vi.waitFor(() => expect(spoken(world)).toEqual([]))
    expect(world.start().list()).toEqual([])
  })
})

test('a take saved again replaces its recording; silence is never kept', () => {
  const { start, recordings, world } = setUp()
  const store = start()
  store.save(take)
  world.now += 1000
  expect(store.save(take)?.createdAt).toBe('2025-01-01T00:00:01.000Z')
  expect(recordings()).toHaveLength(1)
  for (const audio of [new Int16Array(), speech(0), Int16Array.of(327, -327)]) {
    expect(store.save({ ...take, audio })).toBeNull()
  }
  expect(store.save({ reason: 'empty_transcript', audio: Int16Array.of(-328) })?.id).toMatch(
    /^soniox-rescue-/,
  )
  expect(store.purgeSilent()).toBe(0)
  expect(world.onChanged).toHaveBeenCalledTimes(3)
})

test('each user sees the recordings of their own and those of nobody', () => {
  const { start, world } = setUp()
  const store = start()
  const save = (user: string | null, transcriptionUid: string) => {
    world.user = user
    store.save({ ...take, transcriptionUid })
  }
  save('0123456789abcdef01234567', 'mine')
  save('user_b', 'theirs')
  save(null, 'unowned')
  world.user = 'user_0123456789abcdef01234567'
  expect(store.list().map(({ id }) => id)).toEqual(['mine', 'unowned'])
  expect(store.get('theirs')).toBeNull()
  store.delete('theirs')
  store.delete(' ')
  world.user = null
  expect(store.list()).toHaveLength(2)
})

test("a recording of the window's earlier store is taken over as it was", () => {
  const { start, recordings } = setUp()
  const row = {
    id: 'old',
    transcriptionUid: null,
    createdAt: '2024-05-01T08:00:00.000Z',
    updatedAt: '2024-05-02T08:00:00.000Z',
    reason: 'empty_transcript',
    sttSource: 'local',
    sampleRate: 8000,
    transcriptSnapshot: 'well  then',
  } as const
  const store = start()
  for (const _ of [1, 2]) expect(store.import({ ...row, audio: speech() })).toEqual({ stored: true })
  expect(recordings()).toHaveLength(1)
  expect(start().get('old')).toMatchObject({ ...row, audio: speech(), durationSeconds: 2 })
})

describe('without a usable key', () => {
  const row = {
    ...take,
    id: 'x',
    transcriptionUid: null,
    createdAt: '',
    updatedAt: '',
    sampleRate: 16_000,
    sttSource: 'local',
    transcriptSnapshot: '',
  } as const

  test('recordings live in memory, and the window keeps its own', () => {
    const keychain = createKeychain()
    keychain.locked = true
    const { start, recordings } = setUp(keychain)
    const store = start()
    expect(store.import(row)).toEqual({ stored: false })
    store.save(take)
    expect(store.get('take-1')?.audio).toEqual(take.audio)

    keychain.unlock()
    expect(store.list()).toHaveLength(1)
    expect(recordings()).toHaveLength(1)
    expect(start().get('take-1')?.audio).toEqual(take.audio)
  })

  test('the same on a full disk, until there is room again', () => {
    const { start, recordings, path, world } = setUp()
    const store = start()
    store.save(take)
    // Nothing can be written into a folder that isn't there.
    const elsewhere = `${path()}-away`
    renameSync(path(), elsewhere)
    const whole = speech(9000, 20_000)
    expect(store.save({ ...take, audio: whole })).toMatchObject({ id: 'take-1' })
    expect(store.get('take-1')?.audio).toEqual(whole)

    expect(store.isOnDisk('take-1')).toBe(false)
    expect(store.import(row)).toEqual({ stored: false })

    const tryAgain = () => {
      for (const { run } of world.timers.splice(0)) run()
    }
    tryAgain()
    renameSync(elsewhere, path())
    tryAgain()
    expect(recordings()).toHaveLength(2)
    expect(world.timers).toEqual([])
    expect(start().get('take-1')?.audio).toEqual(whole)
  })

  test('the files of another key are left alone', () => {
    const { start, recordings, keychain } = setUp()
    start().save(take)
    keychain.loseKey()
    const store = start()
    expect(store.isMemoryOnly()).toBe(true)
    expect(store.list()).toEqual([])
    expect(recordings()).toHaveLength(1)
  })
})

test('a take counts as being processed until the history page has had time to look again', () => {
  const { start, world } = setUp()
  const store = start()
  store.markInFlight(' a ')
  store.markInFlight('a')
  store.clearInFlight('b')
  store.clearInFlightAfterRefresh('a')
  expect(store.getInFlightUids()).toEqual(['a'])
  expect(world.timers.map(({ ms }) => ms)).toEqual([1500])
  world.timers[0]!.run()
  expect(world.onInFlightChanged.mock.calls).toEqual([[['a']], [[]]])
})
