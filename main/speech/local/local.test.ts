/*
 * Checks the on-device transcription service with a real preferences file and played speech
 * programs in place of real ones. The first tests cover how the mode is read, renamed and stored;
 * the last goes through the registered handlers, as a window would. Services made within one test
 * share the file, so a later one starts from what an earlier one wrote.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, it, vi } from 'vitest'
import { createRequests } from '../../ipc/requests'
import { type PlayedProgram, playPrograms } from '../device/program.fixture'
import { MacosSpeechService } from '../device/streaming'
import { registerLocalTranscriptionHandlers } from './handlers'
import { LocalTranscriptionService } from './service'

let folder: string
let file: string
let programs: PlayedProgram[]

// The returned function is run by Vitest as the cleanup after each test.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'speech-'))
  file = join(folder, 'prefs.json')
  return () => rmSync(folder, { recursive: true })
})

/**
 * Each call replaces `programs`, so the list belongs to the service made last.
 */
function createService(available = true) {
  const played = playPrograms()
  programs = played.programs
  return new LocalTranscriptionService({
    available,
    preferencesFile: file,
    speech: new MacosSpeechService({ available, spawn: played.spawn }),
    // Returns the sample count as text, which makes the result of decoding visible to the test.
    transcribe: async (audio) => `${audio.length} samples`,
  })
}

// A missing file, broken JSON and an unknown mode all fall back to `soniox`. A stored `local` is
// read as it stands, because only `setMode` renames it, and the stored model is ignored.
it.each([
  [null, 'soniox'],
  ['no json', 'soniox'],
  ['{"mode":"whisper"}', 'soniox'],
  ['{"mode":"local","selectedModel":"other"}', 'local'],
  ['{"mode":"macos-speech"}', 'macos-speech'],
])('reads the file %j as the mode %s', (content, mode) => {
  if (content) writeFileSync(file, content)
  expect(createService().getStatus()).toMatchObject({ mode, model: '__macos_speech__' })
})

// Goes to `soniox` first, so that the file must change twice and end with the later write.
it('keeps the mode, under its new name', async () => {
  const service = createService()
  await service.setMode('soniox')
  await service.setMode('local')
  const stored = { mode: 'macos-speech', selectedModel: '__macos_speech__' }
  // `setMode` does not wait for its write, so the file is polled. The next service reads it in its
  // constructor and would otherwise find an old mode or no file.
  await expect.poll(() => JSON.parse(readFileSync(file, 'utf8'))).toEqual(stored)
  expect(createService().getMode()).toBe('macos-speech')
  // The refusal comes before anything is changed or written.
  const without = createService(false)
  await expect(without.setMode('macos-speech')).rejects.toThrow('Apple Speech is available on macOS only.')
})

it('serves windows a stream of their own, which ends with the mode', async () => {
  const service = createService()
  const broadcast = vi.fn()
  const { handle, call } = createRequests()
  registerLocalTranscriptionHandlers(handle, {
    service,
    applyTranscriptionMode: (mode) => service.setMode(mode),
    notifyRuntimeModeSetByWindow: () => {},
    broadcast,
  })
  const unavailable = 'Streaming is not available for the current transcription mode.'
  // With no file the mode is `soniox`, which has no stream. The same message must reach both the
  // caller and the broadcast.
  await expect(call('local-stt:start-stream', [])).rejects.toThrow(unavailable)
  expect(broadcast).toHaveBeenLastCalledWith('local-stt:error', unavailable)

  await call('local-stt:set-mode', [{ mode: 'macos-speech' }])
  // Not awaited yet: the start is still pending until the program says `ready`, which the test can
  // only play once the program exists.
  const started = call('local-stt:start-stream', [])
  await expect.poll(() => programs).toHaveLength(1)
  await programs[0]?.say({ type: 'ready' }, { type: 'update', final: 'hi' })
  await started
  // The program sent only `final`; the fields it left out arrive as empty strings.
  expect(broadcast).toHaveBeenLastCalledWith('local-stt:stream-update', {
    final: 'hi',
    interim: '',
    combined: '',
  })
  // Changing the mode cancels the running stream, so stopping afterwards gives empty text and no
  // error.
  await call('local-stt:set-mode', [{ mode: 'soniox' }])
  expect(programs[0]?.killed).toBe(true)
  expect(await call('local-stt:stop-stream', [])).toEqual({ text: '' })

  // 11 bytes hold two whole samples of four bytes, and the remaining three are dropped. This works
  // in `soniox` mode too, since `transcribe` checks availability and not the mode.
  const audioBase64 = Buffer.alloc(11).toString('base64')
  expect(await call('local-stt:transcribe', [{ audioBase64 }])).toEqual({ text: '2 samples' })
})
