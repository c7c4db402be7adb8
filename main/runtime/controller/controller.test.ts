import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createRehearsal, type Script } from './rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const SAVED = 'Saved to History | '
const TOO_SHORT = 'That was too short to shape. Try saying a little more.'
const FAILED = "Wembrix couldn't finish that. Please try again."
const NOT_SAVED = "Wembrix couldn't finish that take. Please try again."
const UNCONFIRMED = `${SAVED}The transcription service didn't respond in time. Your recording is saved on this computer.`
const SWITCHED =
  "Switched to\nBasic Mode | You're out of Pro talk time. Keep dictating in Basic, or top up to get Pro back."

interface Outcome {
  pasted?: string[]
  /** Right after the text, or the reason for there being none, has arrived. */
  told?: string
  /** What the new rows of History say. */
  rows?: string[]
  recordings?: number
  charged?: number
}

describe('a take', () => {
  const selected = { success: true, text: ' a long paragraph ' }
  const timeOut = { afterMs: 31_000 }
  it.each<[string, Partial<Script>, Outcome]>([
    [
      'puts the styled words into the app',
      {},
      { pasted: ['Hello, world.'], rows: ['Hello, world.'], charged: 1 },
    ],
    [
      'works in Basic',
      { mode: 'macos-speech', engineStop: 'ok' },
      { pasted: ['Hello, world.'], rows: ['Hello, world.'], charged: 1 },
    ],
    ['without words ends with a hint', { words: ' ' }, { told: TOO_SHORT }],
    [
      'that lasted and holds no words was not heard',
      { words: ' '.repeat(50) },
      { told: 'No speech detected. Check your microphone.' },
    ],
    [
      'without words whose end was never confirmed is kept',
      { words: ' ', engineStop: 'incomplete' },
      { told: UNCONFIRMED, recordings: 1 },
    ],
    [
      'without words tells a busy service from a lost network',
      { words: ' ', engineError: 'Failed to fetch transcription token: HTTP 429' },
      { told: `${SAVED}Wembrix is busy right now. Try again in a moment.`, recordings: 1 },
    ],
    [
      'without words blames no network for a service that fails',
      { words: ' ', engineError: 'Failed to fetch transcription token: HTTP 500' },
      { told: UNCONFIRMED, recordings: 1 },
    ],
    [
      'without words says that Basic could not start, also without a network',
      {
        mode: 'macos-speech',
        online: false,
        words: ' ',
        engineError: 'Apple Speech helper failed to start (ENOENT).',
      },
      { told: `${SAVED}Basic is unavailable right now. Try again, or switch to Pro.`, recordings: 1 },
    ],
    [
      'whose end was never confirmed keeps its recording beside the text',
      { engineStop: 'incomplete' },
      {
        pasted: ['Hello, world.'],
        told: UNCONFIRMED,
        rows: ['Hello, world.'],
        recordings: 1,
        charged: 1,
      },
    ],
    [
      'that may be cut says so when its recording could not be kept either',
      { engineStop: 'incomplete', rescueFails: true },
      { pasted: ['Hello, world.'], told: NOT_SAVED, rows: ['Hello, world.'], charged: 1 },
    ],
    [
      'survives a speech program that fails at the end',
      { mode: 'macos-speech', engineStop: 'incomplete' },
      {
        pasted: ['Hello, world.'],
        told: UNCONFIRMED,
        rows: ['Hello, world.'],
        recordings: 1,
        charged: 1,
      },
    ],
    [
      'is pasted as spoken when the backend stays silent',
      { backend: timeOut },
      {
        pasted: ['hello well'],
        told: "Couldn't apply the style, so your words went in as you said them.",
        rows: ['hello well'],
        recordings: 1,
      },
    ],
    [
      'is pasted as spoken when the answer stalls in the middle',
      { backend: { body: 'stalls' } },
      {
        pasted: ['hello well'],
        told: "Couldn't apply the style, so your words went in as you said them.",
        rows: ['hello well'],
        recordings: 1,
      },
    ],
    [
      'is pasted as spoken, for free, when the answer breaks off in the middle',
      { backend: { body: 'breaks off' } },
      { pasted: ['hello well'], rows: ['hello well'], recordings: 1 },
    ],
    [
      'is pasted as spoken, for free, when the backend fails',
      { backend: { status: 500, data: {} } },
      { pasted: ['hello well'], rows: ['hello well'], recordings: 1 },
    ],
    [
      'goes to History when the network is gone',
      { backend: { error: 'fetch failed' } },
      {
        told: `${SAVED}Wembrix couldn't reach the internet. Your recording is saved on this computer.`,
        rows: ['hello well'],
        recordings: 1,
      },
    ],
    [
      'is pasted as spoken without a network when the disk has no room for it',
      { backend: { error: 'fetch failed' }, historyFails: true, rescueFails: true },
      { pasted: ['hello well'] },
    ],
    [
      'that the account cannot pay for switches to Basic and keeps the recording',
      { backend: { status: 402, data: { credits: { canMakeNextRequest: false, balance: 0 } } } },
      { told: SWITCHED, recordings: 1 },
    ],
    [
      'in Basic that was refused says so as well',
      { mode: 'macos-speech', backend: { status: 402, data: {} } },
      { told: 'Out of talk time | Dictation paused.', recordings: 1 },
    ],
    [
      'that the backend rejects goes to History',
      { backend: { status: 400 } },
      {
        told: `${SAVED}Wembrix couldn't finish that. Your recording is saved on this computer.`,
        recordings: 1,
      },
    ],
    [
      'that only reached the clipboard stays on a card',
      { paste: { success: true, clipboardOnly: true } },
      { pasted: ['Hello, world.'], told: 'Hello, world.', rows: ['Hello, world.'], charged: 1 },
    ],
    [
      'of which words may be missing says so there, too',
      { engineStop: 'incomplete', paste: { success: true, clipboardOnly: true } },
      {
        pasted: ['Hello, world.'],
        told: UNCONFIRMED.replace('Saved to History', 'Hello, world.'),
        rows: ['Hello, world.'],
        recordings: 1,
        charged: 1,
      },
    ],
    [
      'whose paste failed is in History',
      { paste: null },
      {
        pasted: ['Hello, world.'],
        told: "Wembrix couldn't insert your text. Open History to copy it.",
        rows: ['Hello, world.'],
        charged: 1,
      },
    ],
    [
      'keeps its recording when History cannot be written',
      { historyFails: true },
      { pasted: ['Hello, world.'], recordings: 1, charged: 1 },
    ],
    [
      'over selected text is a command on it',
      { selected, words: 'make this shorter', backend: { data: { cleanedTranscript: 'Short.' } } },
      { pasted: ['Short.'], rows: ['Short.'], charged: 1 },
    ],
    [
      'over selected text may leave nothing of it',
      { selected, words: 'delete this', backend: { data: { cleanedTranscript: '' } } },
      { pasted: [''], rows: [''], charged: 1 },
    ],
    [
      'leaves the selected text alone when the answer holds no text',
      { selected, words: 'delete this', backend: { data: {} } },
      { told: FAILED, recordings: 1 },
    ],
    [
      'leaves the selected text alone when an empty answer says that the credits are spent',
      {
        selected,
        words: 'delete this',
        backend: { data: { cleanedTranscript: '', credits: { canMakeNextRequest: false } } },
      },
      { told: SWITCHED, recordings: 1 },
    ],
    [
      'is pasted as spoken, for free, when the answer holds no text',
      { backend: { data: {} } },
      { pasted: ['hello well'], rows: ['hello well'], recordings: 1 },
    ],
    [
      'leaves the selected text alone when the command was not carried out',
      { selected, words: 'make this shorter', backend: timeOut },
      { told: 'That took too long. Please try again.', recordings: 1 },
    ],
  ])('%s', async (_, script, outcome) => {
    const take = createRehearsal(script)
    const { afterMs, body } = script.backend ?? {}
    await take.dictate(afterMs || body === 'stalls' ? 32_000 : 1500)
    expect({
      pasted: take.pasted,
      told: take.told(),
      rows: take.rows.map(({ cleanedTranscript }) => cleanedTranscript),
      recordings: take.recordings.size,
      charged: take.charges.mock.calls.length,
    }).toEqual({ pasted: [], told: '', rows: [], recordings: 0, charged: 0, ...outcome })
    expect(take.shown()).toMatchObject({ phase: 'idle', isProcessing: false })
    expect(take.inFlight.size).toBe(0)
    expect(take.controller.getStatus()).toEqual({ sessionActive: false, takeProcessing: false })
  })

  it.each<[string, Partial<Script>, string]>([
    ['a text', {}, 'Hello, world.'],
    ['the words as spoken, after the service was waited for', { backend: { afterMs: 60_000 } }, 'hello well'],
    ['what a command gave', { selected }, 'Hello, world.'],
    ['an empty answer', { selected, backend: { data: { cleanedTranscript: '' } } }, 'Not removed.'],
  ])('keeps %s out of the window that the user has gone on to, and offers it', async (_, script, told) => {
    const take = createRehearsal(script)
    await take.dictate(100)
    take.now.window = 2
    await take.wait(script.backend?.afterMs ? 32_000 : 1000)
    expect([take.pasted, take.told(), take.rows.length]).toEqual([[], told, 1])
  })

  it('sends selection and command in their own fields', async () => {
    const take = createRehearsal({ selected, words: 'make this shorter' })
    await take.dictate()
    expect(take.requests[0]?.body).toMatchObject({
      rawTranscript: 'a long paragraph',
      additionalInstructions: 'make this shorter',
      type: 'voice_command',
      sttSource: 'soniox',
    })
    expect(take.rows[0]).toMatchObject({
      uid: 'row-1',
      type: 'voice_command',
      voiceCommandRaw: 'a long paragraph',
      voiceCommandName: 'make this shorter',
    })
    expect(take.event('dictation_completed')).toMatchObject({
      job_type: 'voice_command',
      selection_char_count: 16,
    })
  })

  it('is followed by the next, each with its own words', async () => {
    const take = createRehearsal()
    await take.dictate(1000)
    take.now.words = 'second'
    take.now.backend = { data: { cleanedTranscript: 'Second.', uid: 'row-2', tone: 'auto' } }
    await take.dictate(1000)
    expect(take.pasted).toEqual(['Hello, world.', 'Second.'])
    expect(take.rows.map(({ uid, tone }) => [uid, tone])).toEqual([
      ['row-1', 'Mail'],
      ['row-2', 'Mail'],
    ])
    expect(take.requests.map(({ body }) => body.rawTranscript)).toEqual(['hello well', 'second'])
  })

  it('lasts as long as somebody spoke, also when the clock is set meanwhile', async () => {
    const take = createRehearsal()
    take.press()
    await take.wait(4000)
    vi.setSystemTime(Date.now() + 86_400_000)
    take.release()
    await take.wait(1000)
    expect(take.event('dictation_completed')).toMatchObject({ duration_seconds: 4 })
  })
})

describe('a release while the take is still starting', () => {
  it('ends it as soon as it records', async () => {
    const take = createRehearsal({ connectMs: 1000 })
    take.press()
    take.release()
    await take.wait(999)
    expect(take.shown().phase).toBe('recording')
    await take.wait(3000)
    expect(take.pasted).toEqual(['Hello, world.'])
    expect(take.shown().phase).toBe('idle')
  })

  it('is taken back by another press during the microphone prompt', async () => {
    const take = createRehearsal({ microphone: 'not-determined', promptMs: 5000 })
    take.press()
    take.release()
    await take.wait(1000)
    take.press()
    await take.wait(10_000)
    expect(take.deps.engine.getState().status).toBe('recording')
  })

  it('does not end the next take when the start was refused', async () => {
    const take = createRehearsal({ microphone: 'denied' })
    take.press()
    take.release()
    expect(take.calls).not.toContain('engine.start')
    take.now.microphone = 'granted'
    take.press()
    await take.wait(5000)
    expect(take.deps.engine.getState().status).toBe('recording')
  })
})

describe('a cancel', () => {
  it('leaves nothing behind', async () => {
    const take = createRehearsal()
    take.press()
    await take.wait(500)
    take.command('cancel-recording')
    await take.wait(1000)
    expect([take.pasted, take.rows, take.recordings.size, take.told()]).toEqual([[], [], 0, ''])
    expect(take.event('dictation_cancelled')).toMatchObject({ native_trigger: 'fn_key' })
  })

  it('right after the release drops the words, too', async () => {
    const take = createRehearsal({ lastWordMs: 300 })
    take.press()
    await take.wait(200)
    take.release()
    await take.wait(100)
    take.command('cancel-recording')
    await take.wait(60_000)
    expect([take.pasted, take.rows, take.recordings.size, take.told()]).toEqual([[], [], 0, ''])
    expect(take.shown()).toMatchObject({ phase: 'idle', isProcessing: false })
  })

  it('during the microphone prompt keeps the microphone closed', async () => {
    const take = createRehearsal({ microphone: 'not-determined', promptMs: 10_000 })
    take.press()
    await take.wait(1000)
    take.command('cancel-recording')
    await take.wait(0)
    expect(take.shown().phase).toBe('idle')
    await take.wait(20_000)
    expect(take.calls).not.toContain('engine.start')
    expect(take.shown().phase).toBe('idle')
  })

  it('by a shortcut takes back why no take could begin, and leaves the words before it alone', async () => {
    const take = createRehearsal({ backend: { afterMs: 1000 } })
    const pressShortcut = async () => {
      take.press()
      await take.wait(100)
      take.command('cancel-recording', { isShortcut: true })
      await take.wait(0)
    }
    take.command('toggle-recording')
    await take.wait(1000)
    await pressShortcut()
    expect(take.deps.engine.getState().status).toBe('recording')
    take.command('toggle-recording')
    await take.wait(300)
    await pressShortcut()
    expect(take.deps.engine.getState().status).not.toBe('recording')
    take.now.online = false
    await pressShortcut()
    expect(take.told()).toBe('')
    await take.wait(5000)
    expect(take.pasted).toEqual(['Hello, world.'])
  })

  it('of an ended take does not swallow the next press', async () => {
    const take = createRehearsal({ words: ' ', connectMs: 0 })
    take.press()
    await take.wait(1)
    take.release()
    await take.wait(700)
    take.command('cancel-recording')
    take.press()
    await take.wait(1000)
    expect(take.deps.engine.getState().status).toBe('recording')
  })
})

describe('a start', () => {
  it.each<[string, Partial<Script>, string]>([
    [
      'needs the network in Pro',
      { online: false },
      "You're offline | Reconnect and try again. In Basic, your words go to History until then.",
    ],
    [
      'needs the microphone',
      { microphone: 'denied' },
      'Microphone access is off. Turn it on in System Settings → Privacy & Security → Microphone.',
    ],
    [
      'in Pro without credits moves on to Basic and says so',
      { usage: { canUseCloud: false, effectiveSttMode: 'macos-speech' }, wallet: 0 },
      SWITCHED,
    ],
    [
      'without credits for either mode is refused',
      { usage: { canUseCloud: false, canUseEveryday: false, effectiveSttMode: 'macos-speech' }, wallet: 0 },
      'Out of talk time | Dictation paused.',
    ],
  ])('%s', async (_, script, told) => {
    const take = createRehearsal(script)
    take.press()
    await take.wait(0)
    expect(take.told()).toBe(told)
    expect(take.calls).not.toContain('engine.start')
    expect(take.shown().phase).toBe('idle')
  })

  it('needs no network that the system knows, where the backend answers', async () => {
    const take = createRehearsal({ online: false })
    take.deps.accountData.refresh = async () => {
      take.now.online = true
    }
    await take.dictate(1000)
    expect([take.pasted, take.told()]).toEqual([['Hello, world.'], ''])
  })

  it('needs no connection: the words come when the service is there', async () => {
    const take = createRehearsal({ connectMs: 8000 })
    await take.dictate(6900)
    expect(take.pasted).toEqual([])
    await take.wait(1000)
    expect([take.pasted, take.told()]).toEqual([['Hello, world.'], ''])
  })

  it('keeps its mode when the user switches in the middle', async () => {
    const take = createRehearsal({ mode: 'macos-speech' })
    take.press()
    await take.wait(500)
    take.now.mode = 'soniox'
    take.release()
    await take.wait(2000)
    expect(take.requests[0]?.body.sttSource).toBe('local')
  })
})

describe('takes that follow one another at once', () => {
  /** Speaks each for half a second; the answers take these times. */
  async function dictateAll(take: ReturnType<typeof createRehearsal>, answersMs: number[]) {
    for (const [index, afterMs] of answersMs.entries()) {
      take.now.words = `take ${index}`
      take.now.backend = { afterMs, data: { cleanedTranscript: `Take ${index}.`, uid: `row-${index}` } }
      take.press()
      await take.wait(500)
      expect(take.shown()).toMatchObject({ phase: 'recording', isProcessing: false })
      take.release()
      await take.wait(60)
    }
  }

  it('are all heard, and their texts come in the order in which they were spoken', async () => {
    const take = createRehearsal()
    await dictateAll(take, [3000, 100, 1500, 100])
    expect(take.pasted).toEqual([])
    expect(take.shown().isProcessing).toBe(true)
    await take.wait(5000)
    expect(take.pasted).toEqual(['Take 0.', 'Take 1.', 'Take 2.', 'Take 3.'])
    expect(take.rows.map(({ originalTranscript }) => originalTranscript)).toEqual([
      'take 0',
      'take 1',
      'take 2',
      'take 3',
    ])
    expect([take.recordings.size, take.inFlight.size, take.shown().phase]).toEqual([0, 0, 'idle'])
  })

  it('wait together for a user who has gone on to another window', async () => {
    const take = createRehearsal()
    await dictateAll(take, [1500, 100])
    take.now.window = 2
    await take.wait(5000)
    expect([take.pasted, take.told()]).toEqual([[], 'Take 0. Take 1.'])
    expect(take.calls).toContain('clipboard Take 0. Take 1.')
  })

  it('wait for whoever talks with a key held that would change the ones that paste them', async () => {
    const take = createRehearsal()
    await take.dictate(200)
    take.command('prepare-recording')
    await take.wait(200)
    take.command('start-recording', { blocksPaste: true })
    await take.wait(5000)
    expect(take.pasted).toEqual([])
    take.release()
    await take.wait(0)
    expect(take.pasted).toHaveLength(1)
  })

  it('wait together where no text can be put in', async () => {
    const take = createRehearsal({ paste: { success: true, clipboardOnly: true } })
    await dictateAll(take, [1500, 100])
    await take.wait(5000)
    expect(take.told()).toBe('Take 0. Take 1.')
  })

  it('do not wait for one that is cancelled or never ends', async () => {
    const take = createRehearsal({ engineStop: 'hangs' })
    await dictateAll(take, [100])
    take.now.engineStop = 'ok'
    await dictateAll(take, [100, 100])
    take.press()
    await take.wait(500)
    take.command('cancel-recording')
    await take.wait(42_000)
    expect(take.pasted).toEqual([])
    await take.wait(3000)
    expect(take.pasted).toEqual(['Take 0.', 'Take 1.'])
    expect(take.told()).toBe('That took too long. Please try again.')
  })

  it('leave no word about a key that was slipped off', async () => {
    const take = createRehearsal({ words: '', connectMs: 0 })
    take.press()
    await take.wait(50)
    take.release()
    await take.wait(20)
    take.now.words = 'hello well'
    await take.dictate(2000)
    expect([take.pasted, take.told()]).toEqual([['Hello, world.'], ''])
  })

  it('say what became of the earlier one once nobody speaks any more', async () => {
    const take = createRehearsal({ engineError: 'getaddrinfo ENOTFOUND speech', words: ' ' })
    take.press()
    await take.wait(500)
    take.release()
    await take.wait(20)
    take.now.engineError = null
    take.now.words = 'second'
    take.press()
    await take.wait(5000)
    expect(take.told()).toBe('')
    take.release()
    await take.wait(1000)
    expect(take.pasted).toEqual(['Hello, world.'])
    expect(take.told()).toBe(
      `${SAVED}Wembrix couldn't reach the internet. Your recording is saved on this computer.`,
    )
  })

  it('count each for itself, though the earlier one is told of only once nobody speaks any more', async () => {
    const take = createRehearsal()
    take.press()
    await take.wait(500)
    take.release()
    await take.wait(20)
    take.command('start-recording', { nativeTrigger: 'command_bubble' })
    await take.wait(500)
    take.now.front = 'xterm'
    await take.wait(4500)
    take.release()
    await take.wait(1000)
    expect(take.calls.filter((call) => call.startsWith('used'))).toEqual([
      'used mail in org.gnome.TextEditor',
      'used mail in xterm',
    ])
    const told = (name: string) =>
      take.events.flatMap((event) => (event.name === name ? event.properties : []))
    expect(told('output_inserted')).toMatchObject([{ surface: 'widget_edge' }, { surface: 'widget_bubble' }])
    expect(told('dictation_completed')).toMatchObject([
      { surface: 'widget_edge', native_trigger: 'fn_key', latency_total_ms: 350 },
      { surface: 'widget_bubble', native_trigger: 'command_bubble', latency_total_ms: 350 },
    ])
  })
})

describe('a take that nobody finishes', () => {
  it('is given up after 45 seconds, its recording kept, and the late answer ignored', async () => {
    const take = createRehearsal({ mode: 'macos-speech', engineStop: 'hangs' })
    await take.dictate(44_999)
    expect(take.shown().isProcessing).toBe(true)
    await take.wait(1)
    expect(take.told()).toBe('That took too long. Please try again.')
    expect(take.shown()).toMatchObject({ phase: 'idle', isProcessing: false })
    expect([...take.recordings.values()]).toMatchObject([
      { transcriptSnapshot: 'hello well', sttSource: 'local' },
    ])
    expect(take.inFlight.size).toBe(0)
    take.now.engineStop = 'ok'
    await take.dictate()
    expect(take.pasted).toEqual(['Hello, world.'])
  })

  it('is on disk while it is spoken, and whole as soon as the key is up', async () => {
    const take = createRehearsal()
    take.press()
    await take.wait(1000)
    expect([take.followed.size, take.recordings.size]).toEqual([1, 0])
    take.release()
    await take.wait(0)
    expect([...take.recordings.values()]).toMatchObject([{ transcriptSnapshot: 'hello well' }])
    // History must not offer it yet.
    expect(take.inFlight.size).toBe(1)
    await take.wait(20_000)
    expect([take.recordings.size, take.followed.size, take.inFlight.size]).toEqual([0, 0, 0])
  })

  it.each<[string, Partial<Script>, (take: ReturnType<typeof createRehearsal>) => void]>([
    ['was cancelled', {}, (take) => take.command('cancel-recording')],
    ['held no words', { words: '' }, (take) => take.release()],
  ])('leaves no copy when it %s', async (_, script, end) => {
    const take = createRehearsal(script)
    take.press()
    await take.wait(15_000)
    end(take)
    await take.wait(30_000)
    expect([take.recordings.size, take.followed.size, take.inFlight.size]).toEqual([0, 0, 0])
  })

  it('is offered by History when the engine gives it up', async () => {
    const take = createRehearsal()
    take.press()
    await take.wait(15_000)
    const rescue = { reason: 'frontend_error', transcriptSnapshot: 'hello' } as const
    take.publish({ status: 'error', error: 'The microphone stopped.', rescue })
    expect([...take.recordings.values()]).toMatchObject([rescue])
    expect(take.inFlight.size).toBe(0)
    await take.wait(0)
    expect(take.told()).toBe(
      `${SAVED}Your microphone disconnected. Your recording is saved on this computer.`,
    )
  })

  it('ends with a sign-out, without a trace', async () => {
    const take = createRehearsal({ backend: { afterMs: 5000 } })
    await take.dictate(1000)
    take.recordings.clear()
    take.signOut()
    expect(take.controller.getStatus()).toEqual({ sessionActive: false, takeProcessing: false })
    await take.wait(60_000)
    expect([take.pasted, take.rows, take.recordings.size]).toEqual([[], [], 0])
  })

  it.each<[string, string[], (take: ReturnType<typeof createRehearsal>) => void]>([
    ['is in the history when the program in front never takes its text', ['row-1'], () => {}],
    ['is in no history when its user signs out while its text is placed', [], (take) => take.signOut()],
    ['is in no history when it is deleted there meanwhile', [], (take) => take.recordings.clear()],
  ])('%s', async (_, uids, act) => {
    const take = createRehearsal({ pasteMs: 60_000 })
    await take.dictate(5000)
    expect(take.pasted).toEqual(['Hello, world.'])
    act(take)
    await take.wait(60_000)
    expect(take.rows.map(({ uid }) => uid)).toEqual(uids)
  })

  it.each([
    ['while the user speaks', () => {}],
    ['right after the key was released', (take: ReturnType<typeof createRehearsal>) => take.release()],
  ])('keeps its recording when the application ends %s', async (_, act) => {
    const take = createRehearsal()
    take.press()
    await take.wait(1000)
    act(take)
    take.controller.keepUnfinishedTake()
    const kept = { sttSource: 'soniox', transcriptSnapshot: 'hello well' }
    expect([...take.recordings.values()]).toMatchObject([kept])
  })

  it('is ended by the wallet', async () => {
    const take = createRehearsal({ wallet: 285 })
    take.press()
    await take.wait(179_999)
    expect(take.deps.engine.getState().status).toBe('recording')
    await take.wait(3000)
    expect(take.event('credit_limit_hit')).toMatchObject({ limit_type: 'recording_cap', budget_ms: 180_000 })
    expect(take.pasted).toEqual(['Hello, world.'])
    await take.wait(2000)
    expect(take.told()).toBe('Talk time running low | Top up to keep dictating in Pro.')
  })

  it('is not ended by a wallet that pays for months', async () => {
    const take = createRehearsal({ wallet: 20_000_000 })
    take.press()
    await take.wait(5000)
    expect(take.deps.engine.getState().status).toBe('recording')
  })

  it('is asked about after two minutes, until it ends in whatever way', async () => {
    const take = createRehearsal({ online: true })
    take.press()
    await take.wait(119_000)
    expect(take.told()).toBe('')
    await take.wait(1000)
    expect(take.told()).toBe('Still dictating? | Wembrix is still listening.')
    take.now.online = false
    take.publish({ status: 'error', error: 'The connection was interrupted.' })
    await take.wait(0)
    expect(take.told()).not.toContain('Still dictating?')
  })

  it.each<[string, Partial<Script>, boolean]>([
    ['its recording', {}, true],
    [
      'an entry of its own when it is a command that may be cut',
      { selected: { success: true, text: 'A paragraph.' }, engineStop: 'incomplete' },
      false,
    ],
  ])('has its text in the account under the uid of %s', async (_, script, isRecording) => {
    const data = { cleanedTranscript: 'Hello, world.' }
    const take = createRehearsal({ ...script, backend: { afterMs: 3000, data } })
    await take.dictate(2000)
    const [uid] = [...take.recordings.keys()]
    await take.wait(10_000)
    const { transcriptionUid } = take.requests[0]!.body
    expect(take.rows.map((row) => row.uid)).toEqual([transcriptionUid])
    expect(transcriptionUid === uid).toBe(isRecording)
  })

  it.each([
    ['before its words were sent', 100, {}, () => []],
    ['before its answer came', 2000, {}, () => ['row-1']],
    ['before its answer was lost', 2000, { error: 'fetch failed' }, (uid: string) => [uid]],
  ])('is gone for good when it is deleted in History %s', async (_, ms, backend, copies) => {
    const take = createRehearsal({ connectMs: 1500, backend: { afterMs: 3000, ...backend } })
    await take.dictate(ms)
    const [uid = ''] = take.recordings.keys()
    await take.deps.rescue.deleteByTranscriptionUid(uid)
    await take.wait(10_000)
    expect([take.pasted, take.rows, take.recordings.size, take.told()]).toEqual([[], [], 0, ''])
    expect(take.deleted).toEqual(copies(uid).map((copy) => `http://backend/transcription/history/${copy}`))
  })
})

it('says that a dictation is saved only where one was', async () => {
  const usage = { canUseCloud: false, canUseEveryday: false, effectiveSttMode: 'macos-speech' } as const
  const take = createRehearsal({ usage, wallet: 0 })
  take.press()
  await take.wait(0)
  expect(take.shown()).toMatchObject({ pasteText: 'Out of talk time', pasteCreditsNote: null })

  const refused = createRehearsal({ mode: 'macos-speech', backend: { status: 402, data: {} } })
  await refused.dictate(2000)
  expect(refused.shown().pasteCreditsNote).toBe('Your current dictation is saved.')
})

it('reports an engine error once, and again after the next start', async () => {
  const take = createRehearsal()
  const fail = () => take.publish({ status: 'error', error: 'Too many requests (rate limit)' })
  take.press()
  await take.wait(500)
  fail()
  fail()
  await take.wait(0)
  expect(take.told()).toBe('Wembrix is busy right now. Try again in a moment.')
  expect(take.events.filter(({ name }) => name === 'dictation_failed')).toHaveLength(1)
  take.press()
  await take.wait(500)
  fail()
  expect(take.events.filter(({ name }) => name === 'dictation_failed')).toHaveLength(2)
})

it('speaks of low credits a moment after the charge that made them low', async () => {
  const take = createRehearsal()
  take.now.wallet = 250
  take.publish({ audioLevel: 0 })
  await take.wait(5000)
  expect(take.told()).toBe('')
  await take.dictate(1000)
  take.now.wallet = 240
  take.publish({ audioLevel: 0 })
  await take.wait(1999)
  expect(take.told()).toBe('')
  await take.wait(1)
  expect(take.told()).toBe('Talk time running low | Top up to keep dictating in Pro.')
})

it('says that Basic goes on when a take has used up the credits for Pro', async () => {
  const take = createRehearsal({ usage: { effectiveSttMode: 'macos-speech' } })
  const credits = { canMakeNextRequest: false, balance: 0 }
  take.now.backend = { data: { cleanedTranscript: 'Hello, world.', credits } }
  await take.dictate(1500)
  expect([take.pasted, take.now.mode, take.told()]).toEqual([['Hello, world.'], 'macos-speech', ''])
  take.now.wallet = 0
  take.publish({ audioLevel: 0 })
  // Whoever speaks on at once, in Basic by now, is told all the same.
  take.now.backend = {}
  await take.dictate(2000)
  expect(take.told()).toBe(SWITCHED)
})

it('lets people read that words may be missing before it speaks of credits, or of another take', async () => {
  const spent = createRehearsal({ engineStop: 'incomplete' })
  const credits = { canMakeNextRequest: false, balance: 0 }
  spent.now.backend = { data: { cleanedTranscript: 'Hello, world.', credits } }
  await spent.dictate(1500)
  spent.now.wallet = 0
  spent.publish({ audioLevel: 0 })
  await spent.wait(3000)
  expect(spent.told()).toBe(UNCONFIRMED)
  await spent.wait(3000)
  expect(spent.told()).toBe(SWITCHED)

  const two = createRehearsal({ engineStop: 'incomplete', backend: { afterMs: 4000 } })
  await two.dictate(1000)
  Object.assign(two.now, { words: ' ', engineStop: 'ok' })
  await two.dictate(4000)
  expect(two.told()).toBe(TOO_SHORT)
  await two.wait(7000)
  expect(two.told()).toBe(UNCONFIRMED)
})

it('lets people read each notice of several takes that end together', async () => {
  const take = createRehearsal({ engineStop: 'incomplete' })
  const tapThenSpeak = async () => {
    take.press()
    await take.wait(300)
    take.release()
    await take.wait(20)
    take.now.engineStop = 'ok'
    take.press()
    await take.wait(1000)
    take.release()
  }
  await tapThenSpeak()
  take.now.window = 2
  await take.wait(1000)
  expect(take.told()).toBe(UNCONFIRMED)
  await take.wait(5000)
  expect(take.told()).toBe('Hello, world.')

  Object.assign(take.now, { engineStop: 'incomplete', words: ' ', connectMs: 2000 })
  await tapThenSpeak()
  await take.wait(2000)
  expect(take.told()).toBe(UNCONFIRMED)
  // What was wrong with the last take says nothing of the next.
  Object.assign(take.now, { words: 'hello well', connectMs: 0 })
  await take.dictate(1000)
  expect(take.told()).not.toBe(TOO_SHORT)
})

it('shows the style of the program in front while it works, and asks for a rating once done', async () => {
  const take = createRehearsal()
  take.appStyles['org.gnome.TextEditor'] = 'chat'
  take.press()
  await take.wait(1000)
  expect(take.shown().activeToneId).toBe('mail')
  take.release()
  await take.wait(100)
  expect(take.shown().activeToneId).toBe('chat')
  await take.wait(1500)
  expect(take.shown().activeToneId).toBe('mail')
  expect(take.calls).toEqual(expect.arrayContaining(['feedback banner false', 'rating prompt']))
})

it('counts for the program that it was spoken for, also when the next one begins elsewhere meanwhile', async () => {
  const take = createRehearsal({ lastWordMs: 500 })
  take.press()
  await take.wait(1000)
  // The program in front was read last a moment before.
  take.now.front = 'org.letters'
  take.release()
  await take.wait(50)
  take.now.front = 'org.chat'
  await take.dictate()
  expect(take.requests.map(({ body }) => body.packageId)).toEqual(['org.letters', 'org.chat'])
  const used = take.calls.filter((call) => call.startsWith('used'))
  expect(used).toEqual(['used mail in org.letters', 'used mail in org.chat'])
})

it('tells the rating prompts what the account has answered elsewhere', async () => {
  const take = createRehearsal()
  take.changeAccount({ ratingPromptActions: { nps: '2026-01-01' } })
  take.changeAccount({ ratingPromptActions: { nps: '2026-01-01' } })
  expect(take.calls.filter((call) => call.startsWith('answered'))).toEqual(['answered nps 2026-01-01'])
})

it('restyles in the tour what a command gave, not its words', async () => {
  const take = createRehearsal({ words: 'shorter', tour: { active: true, commandSelectionText: 'a letter' } })
  await take.dictate(1000)
  take.command('set-tone', { toneId: 'mail' })
  await take.wait(1000)
  expect(take.requests[1]?.body.rawTranscript).toBe('Hello, world.')
})

it.each([{ status: 500 }, { error: 'fetch failed' }])(
  'leaves the text of the tour as it is when a command for it fails: %j',
  async (backend) => {
    const tour = { active: true, commandSelectionText: 'a letter' }
    const take = createRehearsal({ words: 'shorter', tour, backend })
    await take.dictate(1000)
    expect([take.tourOutput, take.rows, take.pasted]).toEqual([[''], [], []])
    expect(take.told()).toBe("Wembrix couldn't finish that. Please try again.")
  },
)

it('gives the tour the text of its takes, and lets them be restyled', async () => {
  const take = createRehearsal({ tour: { active: true, toneOverrideId: 'chat' } })
  await take.dictate(1000)
  expect(take.requests[0]?.body).toMatchObject({ appName: 'Wembrix', toneFromFrontend: 'chat' })
  take.now.backend = { data: { cleanedTranscript: 'hey' } }
  take.command('set-tone', { toneId: 'mail' })
  await take.wait(1000)
  expect(take.tourOutput).toEqual(['Hello, world.', 'hey'])
  expect(take.requests[1]?.body).toMatchObject({ toneFromFrontend: 'mail', transcriptionUid: 'row-1' })
  expect(take.calls).toContain('variant row-1 Mail hey')
  expect(take.pasted).toEqual([])
})

it.each([
  ['for the tour, which ends before its text is there', true, [], ['Hello, world.'], 'Wembrix'],
  ['for a program, before somebody comes back to the tour', false, ['Hello, world.'], [], 'Text Editor'],
])('brings a text where it was spoken: %s', async (_, active, pasted, tourOutput, appName) => {
  const take = createRehearsal({ tour: { active } })
  await take.dictate(0)
  take.now.tour = { active: !active, commandSelectionText: 'a letter' }
  await take.wait(1000)
  expect([take.pasted, take.tourOutput]).toEqual([pasted, tourOutput])
  expect(take.requests[0]?.body).toMatchObject({ type: 'dictate', appName })
})

it('tells the tour of takes that were refused or broke off', async () => {
  const take = createRehearsal({ microphone: 'denied', tour: { active: true } })
  take.press()
  await take.wait(0)
  expect(take.tourOutput).toEqual([''])
  take.now.microphone = 'granted'
  take.press()
  await take.wait(500)
  take.publish({ status: 'error', error: 'The connection was interrupted.' })
  expect(take.tourOutput).toEqual(['', ''])
})
