import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { afterEach, expect, it } from 'vitest'

const arch = process.arch === 'arm64' ? 'arm64' : 'x86_64'
const PROGRAM = `../macos-widget/.build/${arch}-apple-macosx/release/WembrixSpeech.app/Contents/MacOS/WembrixSpeech`

const program = spawn(join(import.meta.dirname, PROGRAM), [], { stdio: ['pipe', 'pipe', 'ignore'] })
afterEach(() => void program.kill())

it('still listens after a quarter of an hour', { timeout: 30_000 }, async () => {
  const answer = new Promise((heard) => {
    createInterface({ input: program.stdout }).on('line', (line) => {
      if (line.includes('permission-status')) heard(JSON.parse(line))
    })
  })
  program.stdin.write('{"type":"start-stream"}\n')
  const audioBase64 = Buffer.alloc(1280).toString('base64')
  const piece = `${JSON.stringify({ type: 'append-audio', audioBase64 })}\n`
  for (let pieces = 0; pieces < 45_000; pieces++) {
    if (!program.stdin.write(piece)) await once(program.stdin, 'drain')
  }
  program.stdin.write('{"type":"check-permission"}\n')
  expect(await answer).toMatchObject({ message: 'granted' })
})
